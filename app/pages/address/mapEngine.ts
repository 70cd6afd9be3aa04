import { type MapTiles, type Point, fromWgs84, pointAt, toWgs84 } from '@model/books/address'
import { map, tileLayer } from 'leaflet'
import 'leaflet/dist/leaflet.css'

const STREET_ZOOM = 16
const COUNTRY = { lat: 35, lng: 105 }

/**
 * Draws a map around a point, or of the whole country if there is none. With `moved` the user can move the map, and `moved` gets
 * its new centre.
 */
export function drawMap(element: HTMLElement, tiles: MapTiles, point: Point | undefined, moved?: (middle: Point) => void) {
  const around = moved ? 'center' : false
  const view = map(element, {
    zoomControl: !!moved,
    dragging: !!moved,
    keyboard: !!moved,
    touchZoom: around,
    scrollWheelZoom: around,
    doubleClickZoom: false,
    boxZoom: false,
    inertia: false,
    attributionControl: false,
    minZoom: 3,
  })
  tileLayer(tiles.url).addTo(view)

  let shown: Point | undefined
  function show(point: Point) {
    if (point.latitude === shown?.latitude && point.longitude === shown.longitude) return
    shown = point
    const { latitude, longitude } = tiles.shifted ? point : toWgs84(point)
    view.setView([latitude, longitude], STREET_ZOOM, { animate: false })
  }
  function tell() {
    const { lat, lng } = view.getCenter().wrap()
    shown = tiles.shifted ? pointAt(lat, lng) : fromWgs84(pointAt(lat, lng))
    moved?.(shown)
  }

  if (point) show(point)
  else view.setView(COUNTRY, 4)
  if (moved) {
    view.on('dragend', tell)
    view.on('click', ({ latlng }) => {
      // From the whole country it only takes a few taps to reach a street.
      view.setView(latlng, Math.max(view.getZoom(), Math.min(view.getZoom() + 3, STREET_ZOOM)), { animate: false })
      tell()
    })
    // Zooming with two fingers and the arrow keys can also move the map.
    view.on('zoomend keyup', () => shown && tell())
  }
  return { show, remove: () => void view.remove() }
}
