/*
 * Answers map requests from the places table, without calling a real map. Text coordinates become
 * points, the lookups in places.ts pick a place, and `found` wraps the result in the success
 * envelope. No handler changes any data.
 */
import type { Domain } from '../domain.ts'
import { drawTile } from './mapTile.ts'
import { areaName, locate, nearest, placeAt, places } from './places.ts'

/**
 * "30.65,104.08" gives lat 30.65 and lng 104.08. Without text lng is undefined, so distances
 * become NaN and sorting by them keeps the table's order.
 */
const point = (text = '') => {
  const [lat, lng] = text.split(',').map(Number)
  return { lat, lng }
}
const position = ({ lat, lng }: { lat: number; lng: number }) => ({ lat, lng })
const found = (more: object) => Response.json({ status: 0, message: 'query ok', ...more })

/** The map service: places by name, addresses of points, points of addresses, and the map's tiles. */
export const map: Domain = {
  services: {
    'GET /map/ws/place/v1/suggestion': ({ body: { keyword = '', location } }) => {
      const fitting = places.filter(({ title, street }) => (title + street).includes(keyword.trim()))
      const data = nearest(fitting, point(location))
        .slice(0, 10)
        .map(({ place }) => {
          const { title, street, area } = place
          return { id: title, title, address: areaName(area) + street, location: position(place), ...area }
        })
      return found({ count: data.length, data })
    },

    'GET /map/ws/geocoder/v1/': ({ body: { address, location } }) => {
      // The same path works both ways: without an address, the point is turned into one.
      if (!address) return found({ result: addressOf(point(location)) })
      const place = locate(address)
      if (!place) return Response.json({ status: 347, message: '查询无结果' })
      return found({ result: { title: place.title, location: position(place), address_components: place.area } })
    },

    'GET /map/ws/geocoder': ({ body: { postStr = '{}' } }) => {
      const { lat, lon } = JSON.parse(postStr)
      // This request says `lon` where the others use `lng`. The nearest known place is taken
      // however far away it is, without the 30 km limit of `placeAt`.
      return found({ result: { addressComponent: { poi: nearest(places, { lat, lng: lon })[0].place.title } } })
    },

    'GET /map/tiles/:z/:x/:y': ({ params: { z, x, y } }) =>
      new Response(drawTile(Number(z), Number(x), parseInt(y), places), {
        headers: { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=3600' },
      }),
  },
}

function addressOf(location: { lat: number; lng: number }) {
  const { place, metres } = placeAt(location)
  const { title, street, area } = place
  const standard_address = areaName(area) + street
  // A capital has no title, so its region names are recommended instead.
  return {
    location,
    address: standard_address,
    formatted_addresses: {
      standard_address,
      recommend: title ? title + (metres < 100 ? '' : '附近') : standard_address,
    },
    address_component: { nation: '中国', ...area, street: street.replace(/[\d号]+$/, '') },
  }
}
