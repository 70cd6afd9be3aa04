import gcoord, { type CRSTypes } from 'gcoord'
import { type RecordOf, created, decimal, flag, ranged, recordKind, required, text, wordless } from '../fields'

/** A place worth finding again. Its coordinates are GCJ-02, the system of China's maps. */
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
  /** With {z}, {x} and {y}. */
  url: string
  /** Drawn in GCJ-02, not in WGS-84. */
  shifted: boolean
  credit: string
}

/** Six decimals are a hand's breadth. */
export const pointAt = (latitude: number, longitude: number): Point => ({
  latitude: +latitude.toFixed(6),
  longitude: +longitude.toFixed(6),
})

function convert({ latitude, longitude }: Point, from: CRSTypes, to: CRSTypes) {
  const [east, north] = gcoord.transform<[number, number]>([longitude, latitude], from, to)
  return pointAt(north, east)
}
/** From and to the system in which a phone knows its position. Outside China the two are the same. */
export const fromWgs84 = (point: Point) => convert(point, gcoord.WGS84, gcoord.GCJ02)
export const toWgs84 = (point: Point) => convert(point, gcoord.GCJ02, gcoord.WGS84)

/** "30.25, 120.15", the latitude first. */
export function readPoint(typed: string): Point | undefined {
  const numbers = typed
    .split(/[,，\s]+/)
    .filter(Boolean)
    .map(Number)
  const [latitude, longitude] = numbers as [number, number]
  if (numbers.length === 2 && Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180) return pointAt(latitude, longitude)
}

/** What opens the phone's own map. That of iPhones and Macs takes GCJ-02 in China; a "geo:" address is WGS-84. */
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
