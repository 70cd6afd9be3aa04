import { round } from '../../../model/decimal'
import type { Demo } from '../../demo'

export async function demo({ call, day, days }: Demo) {
  for (let ago = days - (days % 5); ago >= 0; ago -= 5) {
    const near = (value: number, swing: number) => round(value + swing * Math.sin(ago / 40) + 0.2 * Math.cos(ago + value), 1)
    const trunk = { upChest: near(92, 1), waistline: near(78, 3), hipline: near(95, 1.5) }
    const rest = { downChest: near(81, 1), upArm: near(29, -0.6), bigLeg: near(54, 1), smallLeg: near(36, 0.3) }
    await call('updateGirth', { time: day(ago), ...trunk, ...(ago % 10 ? {} : rest) }, ago)
  }
  await call('listGirth', { queryYear: day(0).slice(0, 4), queryMonth: day(0).slice(5, 7) })
}
