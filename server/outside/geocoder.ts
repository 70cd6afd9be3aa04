import { Refusal } from '../../model/refusal'
import type { Reading } from '../call'
import { relayJson } from './relay'

/** What a map service knows about a position. */
interface Geocoded {
  formatted_address?: unknown
  addressComponent?: Partial<Record<'province' | 'city' | 'county' | 'street', unknown>>
}

const asText = (value: unknown) => (typeof value === 'string' ? value : '')

/** "" if all known parts are empty, and null if nothing is known. */
function placeName({ formatted_address: whole, addressComponent: parts }: Geocoded): string | null {
  return asText(whole) || (parts ? [parts.province, parts.city, parts.county, parts.street].map(asText).join('') : null)
}

/** The name of a position. Null if there is no map service or it knows nothing. The app then shows the coordinates. */
export async function namePlace({ input, house: { settings } }: Reading): Promise<string | null> {
  const [lon, lat] = [Number(input.longitude), Number(input.latitude)]
  if (!(Math.abs(lon) <= 180 && Math.abs(lat) <= 90)) throw new Refusal('位置不正确')
  if (!settings.geocoderUrl) return null
  const query = { postStr: JSON.stringify({ lon, lat, ver: 1 }), type: 'geocode', tk: settings.geocoderKey }
  try {
    const answer = await relayJson({ title: '地图服务', url: settings.geocoderUrl, setting: 'GEOCODER' }, 'geocoder', { query })
    return placeName((answer as { result?: Geocoded } | null)?.result ?? {})
  } catch {
    return null
  }
}
