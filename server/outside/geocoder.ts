import { type Geocoded, placeName } from '../../model/books/diary'
import type { Settings } from '../settings'

/**
 * Asks the map service that whoever runs the server has chosen for the name of a position. Its key stays
 * here, and it learns of nobody but this server. Undefined when there is no service, or it knows nothing.
 */
export async function placeOf({ geocoderUrl, geocoderKey }: Settings, longitude: number, latitude: number): Promise<string | undefined> {
  if (!geocoderUrl) return undefined
  const query = new URLSearchParams({
    postStr: JSON.stringify({ lon: longitude, lat: latitude, ver: 1 }),
    type: 'geocode',
    tk: geocoderKey,
  })
  try {
    const reply = await fetch(`${geocoderUrl.replace(/\/+$/, '')}/geocoder?${query}`, { signal: AbortSignal.timeout(10_000) })
    const { result } = (await reply.json()) as { result?: Geocoded }
    return result && placeName(result)
  } catch {
    // The error may hold the address, and with it the key.
    console.error('The map service gave no answer.')
    return undefined
  }
}
