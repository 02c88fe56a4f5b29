/*
 * Answers map requests from a small built-in table of places: suggestions for a keyword, a point
 * for an address, an address for a point, and drawn tiles. Text is matched against the table first
 * and then against district names, while a point goes to whatever lies nearest. Both ways meet in
 * the six-digit district code, from which the names of province, city and district are derived.
 */
import { drawTile } from './mapTile.ts'
import type { Domain } from './domain.ts'
import { allRegions, regionName, type Region } from './regions.ts'

export interface Point {
  lat: number
  lng: number
}

/** Metres between two points. */
export function distance(one: Point, other: Point) {
  // Treats the earth as flat between the points and shrinks the east-west part by the cosine of
  // their middle latitude. A step of 0.01 degree is about 1112 m northward, but at latitude 40
  // only about 852 m eastward. A missing coordinate makes the result NaN.
  const rad = Math.PI / 180
  const north = (one.lat - other.lat) * rad
  const east = (one.lng - other.lng) * rad * Math.cos(((one.lat + other.lat) / 2) * rad)
  return Math.round(6_371_000 * Math.hypot(north, east))
}

/** District, position, name and street of every place that the map knows by name. */
const placeTable = `
110101 39.9087 116.3975 天安门广场 东长安街
110101 39.9140 116.4118 王府井百货 王府井大街255号
110101 39.9286 116.4170 东四菜市场 东四北大街128号
110101 39.9405 116.4113 北新桥家园 北新桥三条22号
110102 39.9122 116.3634 金融街购物中心 金城坊街2号
110102 39.9398 116.3873 什刹海小学 地安门西大街49号
110105 39.9219 116.4435 日坛公园 日坛北路6号
110105 39.9087 116.4610 国贸大厦 建国门外大街1号
110105 39.9334 116.4552 三里屯社区服务中心 工体北路11号
110113 40.1302 116.6545 顺义区文化馆 光明南街16号
110113 40.2041 116.6203 北小营农贸市场 府前街8号
110113 40.2217 116.7088 杨镇供销社 木燕路31号
110113 40.1895 116.5391 赵全营镇卫生院 昌金路77号
510104 30.6534 104.0833 春熙路步行街 春熙路南段1号
510104 30.6390 104.0921 合江亭 滨江东路14号
510105 30.6627 104.0417 宽窄巷子 长顺上街127号
510105 30.6771 104.0305 浣花小区 青华路38号
510107 30.6416 104.0432 武侯实验小学 武侯祠大街231号
510107 30.6218 104.0569 玉林菜市场 玉林西路9号
510107 30.5987 104.0630 桐梓林社区 人民南路四段51号
510115 30.6823 103.8561 温江区图书馆 光华大道三段1号
510115 30.7129 103.8017 寿安花木市场 寿安路66号
510184 30.6301 103.6731 崇州市人民医院 永康东路318号
510184 30.6358 103.6654 罨画池公园 文庙街15号
510184 30.6272 103.6810 崇州客运中心 蜀州南路201号
510184 30.5893 103.6205 桤泉镇菜市场 桤泉街46号
510184 30.6594 103.5963 道明竹艺村 竹艺村1号
510184 30.8126 103.5601 街子古镇 江城街88号
510184 30.7405 103.6288 元通镇便民服务中心 麒麟街12号
510184 30.5721 103.7108 三江镇农资站 听江路5号
230184 44.9316 127.1677 五常市人民政府 金山大街1号
230184 44.9258 127.1583 五常火车站 站前街2号
230184 44.9402 127.1771 雅臣小学 雅臣路63号
230184 44.9187 127.1810 五常大米交易市场 亚臣路300号
230184 44.8023 127.3306 民乐乡供销社 民乐街19号
230184 44.7215 127.0692 龙凤山水库 龙凤山乡
230184 44.6304 127.5207 沙河子镇卫生院 沙河子街33号
230184 44.9930 126.9961 拉林河大桥 拉林镇南
230103 45.7592 126.6424 哈尔滨站 铁路街1号
230103 45.7467 126.6613 秋林公司 东大直街320号`

export interface Place extends Point {
  district: number
  title: string
  street: string
}
/**
 * Splitting at single spaces needs exactly five fields in a row; a space inside a title or street
 * would push the rest out of place.
 */
export const places: Place[] = placeTable
  .trim()
  .split('\n')
  .map((line) => line.split(' '))
  .map(([district, lat, lng, title, street]) => ({
    district: Number(district),
    lat: Number(lat),
    lng: Number(lng),
    title,
    street,
  }))

/** Where the rest of each province is taken to lie: around its capital. */
const capitals =
  `11 39.90 116.41,12 39.08 117.20,13 38.04 114.51,14 37.87 112.55,15 40.84 111.75,21 41.80 123.43,22 43.82 125.32,
23 45.80 126.53,31 31.23 121.47,32 32.06 118.80,33 30.27 120.16,34 31.82 117.23,35 26.07 119.30,36 28.68 115.86,37 36.65 117.12,
41 34.75 113.63,42 30.59 114.31,43 28.23 112.94,44 23.13 113.26,45 22.82 108.37,46 20.04 110.20,50 29.56 106.55,51 30.57 104.07,
52 26.65 106.63,53 24.88 102.83,54 29.65 91.14,61 34.34 108.94,62 36.06 103.83,63 36.62 101.78,64 38.49 106.23,65 43.83 87.62,
71 25.03 121.57,81 22.32 114.17,82 22.20 113.54`
    .split(/,\s*/)
    .map((line) => line.split(' ').map(Number))
    .map(([province, lat, lng]) => ({ province, lat, lng }))

/**
 * Sorts a fresh array, so the table keeps its order. Where distances are NaN the sort leaves the
 * spots as they stood, and an empty list gives an empty one.
 */
const nearest = <Spot extends Point>(spots: Spot[], to: Point) =>
  spots.map((spot) => ({ spot, metres: distance(spot, to) })).sort((one, other) => one.metres - other.metres)

/** The names above a district, as the map service puts them beside a place. */
function names(district: number) {
  // The province comes from the code itself, 510184 giving 510000, but the city has to be looked
  // up as the district's parent.
  const city = allRegions.find(({ id }) => id === district)?.parent_id ?? 0
  return {
    province: regionName(Math.floor(district / 10_000) * 10_000),
    city: regionName(city),
    district: regionName(district),
  }
}
/**
 * The Set writes a name once where province and city share it.
 */
const fullName = (district: number) => [...new Set(Object.values(names(district)))].join('')

/** The district that a text names, with or without the names above it. */
function districtIn(text: string): Region | undefined {
  // Scores 0 to 2 by the first two characters of province and city, so that a text which leaves
  // out the ending of either name still counts.
  const within = (region: Region) => {
    const { province, city } = names(region.id)
    return [province.slice(0, 2), city.slice(0, 2)].filter((name) => text.includes(name)).length
  }
  // Districts of the same name are told apart by how many names above them the text holds; on a
  // tie the longer district name wins, as a short one may be part of it.
  return allRegions
    .filter(({ level, name }) => level === 3 && text.includes(name))
    .sort((one, other) => within(other) - within(one) || other.name.length - one.name.length)[0]
}

/** A point for any address whose district can be told. */
function locate(text: string) {
  // The first row whose title or street occurs in the text wins, and its exact position is used.
  const known = places.find(({ title, street }) => text.includes(title) || text.includes(street))
  if (known) return known
  const district = districtIn(text)?.id
  if (!district) return
  // Falls back on the first known place of the district, then on the province's capital, which
  // must be in the list for the destructuring to work.
  const town = places.find((place) => place.district === district)
  const { lat, lng } = town ?? capitals.find(({ province }) => province === Math.floor(district / 10_000))!
  // Moves the point a little so that addresses don't all pile up on one spot, yet the same text
  // keeps its point. Twelve characters in 510184 add 12 * 0.0001 to 30.6301 and 84 * 0.0001 to
  // 103.6731, giving 30.6313, 103.6815.
  const spread = town ? 0.0001 : 0.002
  return { district, title: text, lat: lat + (text.length % 50) * spread, lng: lng + (district % 100) * spread }
}

/**
 * Reads "lat,lng". Without a location lng stays undefined, and suggestions then come in table
 * order.
 */
const point = (text = '') => {
  const [lat, lng] = text.split(',').map(Number)
  return { lat, lng }
}
const found = (more: object) => Response.json({ status: 0, message: 'query ok', ...more })

export const map: Domain = {
  services: {
    'GET /map/ws/place/v1/suggestion': ({ body: { keyword = '', location } }) => {
      // An empty keyword fits every place.
      const fitting = places.filter(({ title, street }) => (title + street).includes(keyword))
      const data = nearest(fitting, point(location))
        .slice(0, 10)
        .map(({ spot: { district, title, street, lat, lng } }) => {
          // Here district is a name, while the one taken from the spot is the code that goes out
          // as adcode.
          const area = names(district)
          return {
            id: title,
            title,
            address: fullName(district) + street,
            location: { lat, lng },
            adcode: district,
            ...area,
          }
        })
      return found({ count: data.length, data })
    },

    // An address text gives its point, a point its address.
    'GET /map/ws/geocoder/v1/': ({ body: { address, location } }) => {
      // An address goes before a location when both are sent.
      if (address) {
        const place = locate(address)
        if (!place) return Response.json({ status: 347, message: '查询无结果' })
        const { title, lat, lng, district } = place
        return found({
          result: { title, location: { lat, lng }, address_components: names(district), ad_info: { adcode: district } },
        })
      }
      const here = point(location)
      const [{ spot, metres }] = nearest(places, here)
      // Beyond 30 km the nearest place says nothing about the point, so the nearest capital's
      // province stands in: 11 becomes district 110101, without a street. Nearer by, a place
      // within 100 m gives its bare title, and one farther off gets 附近 after it.
      const isNear = metres < 30_000
      const district = isNear ? spot.district : nearest(capitals, here)[0].spot.province * 10_000 + 101
      const standard_address = fullName(district) + (isNear ? spot.street : '')
      const recommend = !isNear ? fullName(district) : metres < 100 ? spot.title : `${spot.title}附近`
      // The street goes without its house number: 王府井大街255号 becomes 王府井大街.
      const address_component = {
        nation: '中国',
        ...names(district),
        street: isNear ? spot.street.replace(/[\d号]+$/, '') : '',
      }
      return found({
        result: {
          location: here,
          address: standard_address,
          formatted_addresses: { standard_address, recommend },
          address_component,
        },
      })
    },

    'GET /map/ws/geocoder': ({ body: { postStr = '{}' } }) => {
      // The point comes as JSON text here, and its longitude is called lon.
      const { lat, lon } = JSON.parse(postStr)
      return found({ result: { addressComponent: { poi: nearest(places, { lat, lng: lon })[0].spot.title } } })
    },

    'GET /map/tiles/:z/:x/:y': ({ params: { z, x, y } }) =>
      new Response(drawTile(Number(z), Number(x), parseInt(y), places), {
        headers: { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=3600' },
      }),
  },
}
