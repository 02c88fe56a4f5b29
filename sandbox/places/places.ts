import { allRegions, regionName, withoutDistricts, type Region } from './regions.ts'

export interface Point {
  lat: number
  lng: number
}

/** Metres between two points. */
export function distance(one: Point, other: Point) {
  const rad = Math.PI / 180
  const north = (one.lat - other.lat) * rad
  const east = (one.lng - other.lng) * rad * Math.cos(((one.lat + other.lat) / 2) * rad)
  return Math.round(6_371_000 * Math.hypot(north, east))
}

export interface Place extends Point {
  title: string
  street: string
  area: ReturnType<typeof areaOf>
}

/** The map calls a county that lies right below its province a city too. */
function areaOf(adcode: number) {
  const city = regionName(adcode - (adcode % 100))
  const district = regionName(adcode)
  return {
    adcode,
    province: regionName(adcode - (adcode % 10_000)),
    city: city === '省直辖县' ? district : city,
    district,
  }
}

/** A region's names in one, without saying "北京市" twice. */
export const areaName = ({ province, city, district }: Place['area']) =>
  [...new Set([province, city, district])].join('')

/** District, position, name and street. */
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

export const places: Place[] = placeTable
  .trim()
  .split('\n')
  .map((line) => {
    const [adcode, lat, lng, title, street] = line.split(' ')
    return { lat: Number(lat), lng: Number(lng), title, street, area: areaOf(Number(adcode)) }
  })

/** Province and position of its capital, where the map takes the rest of the province to lie. */
const capitalTable = `11 39.90 116.41,12 39.08 117.20,13 38.04 114.51,14 37.87 112.55,15 40.84 111.75,21 41.80 123.43,22 43.82 125.32,
23 45.80 126.53,31 31.23 121.47,32 32.06 118.80,33 30.27 120.16,34 31.82 117.23,35 26.07 119.30,36 28.68 115.86,37 36.65 117.12,
41 34.75 113.63,42 30.59 114.31,43 28.23 112.94,44 23.13 113.26,45 22.82 108.37,46 20.04 110.20,50 29.56 106.55,51 30.57 104.07,
52 26.65 106.63,53 24.88 102.83,54 29.65 91.14,61 34.34 108.94,62 36.06 103.83,63 36.62 101.78,64 38.49 106.23,65 43.83 87.62,
71 25.03 121.57,81 22.32 114.17,82 22.20 113.54`

const capitals: Place[] = capitalTable.split(/,\s*/).map((line) => {
  const [province, lat, lng] = line.split(' ').map(Number)
  const first = allRegions.find(({ id, level }) => level === 3 && Math.floor(id / 10_000) === province)!
  return { lat, lng, title: '', street: '', area: areaOf(first.id) }
})

export const nearest = (spots: Place[], to: Point) =>
  spots.map((place) => ({ place, metres: distance(place, to) })).sort((one, other) => one.metres - other.metres)

/** What lies at a point: a known place within 30 km, else the province's capital. */
export function placeAt(point: Point) {
  const [known] = nearest(places, point)
  return known.metres < 30_000 ? known : nearest(capitals, point)[0]
}

const isDistrict = ({ id, level }: Region) => level === 3 || withoutDistricts.includes(id)

/** The district that an address names, with or without the names above it; the city where there are none. */
function districtIn(address: string) {
  const fit = ({ id, name }: Region) => {
    const { province, city } = areaOf(id)
    return name.length + 10 * [province, city].filter((above) => address.includes(above.slice(0, 2))).length
  }
  return allRegions
    .filter((region) => isDistrict(region) && address.includes(region.name))
    .sort((one, other) => fit(other) - fit(one))[0]
}

/** Finds any address whose district can be told; what the map doesn't know by name lies near what it knows. */
export function locate(address: string): Place | undefined {
  const known = places.find(({ title, street }) => address.includes(title) || address.includes(street))
  if (known) return known
  const district = districtIn(address)
  if (!district) return
  const area = areaOf(district.id)
  const town = places.find((place) => place.area.district === area.district)
  const { lat, lng } = town ?? capitals.find((place) => place.area.province === area.province)!
  const away = (address.length % 50) * (town ? 0.0002 : 0.004)
  return { title: address, street: '', lat: lat + away, lng: lng + away, area }
}
