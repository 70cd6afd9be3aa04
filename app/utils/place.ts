import type { Position } from '@/shell/location'
import { $api } from './api'
import { isDone } from './requset'

/** Such as "30.5000, 114.2500". */
export const positionText = ({ latitude, longitude }: Position, decimals = 4) =>
  `${latitude.toFixed(decimals)}, ${longitude.toFixed(decimals)}`

/** The name that the map service has for a position, shortened to fit an address field. If it has none, the coordinates. */
export async function placeName(position: Position): Promise<string> {
  const reply = await $api.namePlace(position)
  return (isDone(reply) ? reply.data : null)?.slice(0, 200) ?? positionText(position)
}
