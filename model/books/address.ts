import gcoord, { type CRSTypes } from 'gcoord'
import { type RecordOf, created, decimal, flag, ranged, recordKind, required, text, wordless } from '../fields'

/** A place that the user wants to find again. Its coordinates are in GCJ-02, the system of maps in China. */
export const address = recordKind(
  'address',
  {
    selectedLocation: required(text(500, '地址')),
    longitude: wordless(required(ranged(decimal('经度'), -180, 180), '请选择位置')),
    latitude: wordless(required(ranged(decimal('纬度'), -90, 90), '请选择位置')),
    remark: text(100, '附加信息'),
    isTop: flag('置顶'),
    time: created(),
  },
  { together: [['selectedLocation', 'longitude', 'latitude']] },
)
export type Place = RecordOf<typeof address>
export type Point = Pick<Place, 'latitude' | 'longitude'>

export interface MapTiles {
  /** The address of a tile, with {z}, {x} and {y}. */
  url: string
  /** Whether the tiles are drawn in GCJ-02 instead of WGS-84. */
  shifted: boolean
  credit: string
}

/** Six decimals are precise to about 10 cm. */
export const pointAt = (latitude: number, longitude: number): Point => ({
  latitude: +latitude.toFixed(6),
  longitude: +longitude.toFixed(6),
})

function convert({ latitude, longitude }: Point, from: CRSTypes, to: CRSTypes) {
  const [east, north] = gcoord.transform<[number, number]>([longitude, latitude], from, to)
  return pointAt(north, east)
}
/** Phones know their position in WGS-84. Outside China both systems are the same. */
export const fromWgs84 = (point: Point) => convert(point, gcoord.WGS84, gcoord.GCJ02)
export const toWgs84 = (point: Point) => convert(point, gcoord.GCJ02, gcoord.WGS84)

/** Reads "30.25, 120.15", with the latitude first. */
export function readPoint(typed: string): Point | undefined {
  const numbers = typed
    .split(/[,，\s]+/)
    .filter(Boolean)
    .map(Number)
  const [latitude, longitude] = numbers as [number, number]
  if (numbers.length === 2 && Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180) return pointAt(latitude, longitude)
}

/** The link that opens the phone's own map. In China, iPhones and Macs expect GCJ-02. A "geo:" link is in WGS-84. */
export function mapLink(place: Point & Pick<Place, 'selectedLocation'>, platform: string): string {
  // Brackets would end the label.
  const name = encodeURIComponent(place.selectedLocation).replaceAll('(', '%28').replaceAll(')', '%29')
  if (platform === 'ios' || platform === 'mac') return `maps://?ll=${place.latitude},${place.longitude}&q=${name}`
  const { latitude, longitude } = toWgs84(place)
  return `geo:${latitude},${longitude}?q=${latitude},${longitude}(${name})`
}

declare module '../kinds' {
  interface Answers {
    mapTiles: MapTiles | null
  }
}
