import type { Position } from '@/shell/location'
import { $api } from './api'
import { isDone } from './requset'

/** "30.5000, 114.2500". */
export const positionText = ({ latitude, longitude }: Position, decimals = 4) =>
  `${latitude.toFixed(decimals)}, ${longitude.toFixed(decimals)}`

/** What the map service calls a position, as long as an address field takes it; else the coordinates. */
export async function placeName(position: Position): Promise<string> {
  const reply = await $api.namePlace(position)
  return (isDone(reply) ? reply.data : null)?.slice(0, 200) ?? positionText(position)
}
