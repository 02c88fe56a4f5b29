import { chance, now, picture, refuse, type Domain, type User, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    /** Text messages that were sent; a code works once. */
    sms: Sms[]
    /** Screens that show text messages as they arrive. */
    phones: Set<Peer>
  }
}

export interface Sms {
  mobile: string
  /** What the code is for: 2 a new password, 3 signing in. */
  scene: number
  code: string
  /** Seconds. */
  sent_at: number
}

const password = 'hechuan2024'
/** The people to sign in as, by the names that tests and the README use. */
const heroes = {
  buyer: {
    user_id: 1001,
    user_name: '林晓雨',
    mobile: '13800001001',
    header: picture('👩🏻'),
    info: '周末带孩子下乡，平时靠它买菜',
    sex: 1,
    birthday: '1990-05-12',
    province_id: 510000,
    city_id: 510100,
    wallet: { balance: 128_650, balance_nd: 3_520 },
  },
  farmer: {
    user_id: 1002,
    user_name: '周大山',
    mobile: '13800001002',
    header: picture('👨🏻‍🌾'),
    info: '种了三十年水稻，欢迎来田里看看',
    sex: 0,
    birthday: '1968-10-03',
    province_id: 510000,
    city_id: 510100,
    wallet: { balance: 2_386_040, balance_nd: 860 },
  },
  newcomer: {
    user_id: 1003,
    user_name: '李小满',
    mobile: '13800001003',
    header: '',
    info: '',
    sex: '',
    birthday: '',
    province_id: 0,
    city_id: 0,
    wallet: { balance: 0, balance_nd: 0 },
  },
} as const
export type Hero = keyof typeof heroes

// One name for each kind of person, round after round.
const names =
  '陈桂兰 王秋生 赵春梅 刘麦香 孙有田 吴立夏 郑水根 何玉珍 罗长河 高小川 ' +
  '蔡阿婆 宋德福 唐采薇 梁小荷 许满仓 韩冬梅 冯守田 邓秀英 曹青松 卢俊杰 ' +
  '潘桂花 董家旺 田秋菊 彭雨欣 袁守义 余丽华 杜连生 叶知秋 蒋云帆 曾广源 ' +
  '魏雪梅 任长顺 沈芸 苏明月 吕铁柱 丁香 姚贵生 傅心怡 程有粮 萧正阳'
const kinds: [face: string, sex: 0 | 1, born: number, info: string][] = [
  ['👵🏻', 1, 1948, '家里三亩菜地，吃不完就分享出来'],
  ['👨🏻', 0, 1982, '土生土长的山里人'],
  ['👩🏻‍🌾', 1, 1976, '种菜第八年，越种越喜欢'],
  ['👧🏻', 1, 2003, '每天都想吃新鲜的'],
  ['👨🏻‍🌾', 0, 1970, '守着几亩田，日子踏实'],
  ['👩🏻', 1, 1988, '喜欢做饭，更喜欢好食材'],
  ['👴🏻', 0, 1951, '退休了，回村种点果树'],
  ['👩🏻‍🍳', 1, 1979, '开了家小馆子，菜都从村里来'],
  ['🧔🏻', 0, 1985, '带着老人孩子住在城里，惦记老家的味道'],
  ['👦🏻', 0, 2004, ''],
]

function seedUsers(): User[] {
  const luck = chance('people')
  const others = names.split(' ').map((user_name, i) => {
    const [face, sex, born, info] = kinds[i % kinds.length]
    return {
      user_id: 1004 + i,
      user_name,
      mobile: `1390000${1004 + i}`,
      header: picture(face),
      info,
      sex,
      birthday: `${born + luck(6)}-0${1 + luck(9)}-1${luck(10)}`,
      province_id: 510000,
      city_id: 510100,
      wallet: { balance: luck(50_000), balance_nd: luck(2_000) },
    }
  })
  return [...Object.values(heroes), ...others].map((user) => ({
    ...user,
    wallet: { ...user.wallet },
    role_id: user.user_id + 50_000,
    password,
    openid: `openid-${user.user_id}`,
    unionid: `unionid-${user.user_id}`,
  }))
}

/** What anybody may see of a person. */
export const personRecord = ({ user_id, user_name, header, info }: User) => ({ user_id, user_name, header, info })

export const hero = (world: World, name: Hero) => world.users.find(({ user_id }) => user_id === heroes[name].user_id)!

/** Signs somebody in, on as many phones as they like; the record is what the app keeps of its user. */
export function signIn(world: World, who: Hero | User) {
  const user = typeof who === 'string' ? hero(world, who) : who
  const known = [...world.tokens].find(([, owner]) => owner === user)?.[0]
  const token = known ?? crypto.randomUUID()
  world.tokens.set(token, user)
  return { ...personRecord(user), mobile: user.mobile, role_id: user.role_id, openid: user.openid, token }
}

/** A new password ends every sign-in with the old one. */
export function changePassword(world: World, user: User, password: string) {
  user.password = password
  for (const [token, owner] of world.tokens) if (owner === user) world.tokens.delete(token)
}

export function sendSms(world: World, mobile: string, scene: number) {
  const sms = { mobile, scene, code: String(Math.random()).slice(2, 8), sent_at: now() }
  world.sms.push(sms)
  for (const phone of world.phones) phone.send(JSON.stringify(sms))
}

/** Takes a code that arrived within the last five minutes; refuses any other. */
export function useSms(world: World, wanted: Omit<Sms, 'sent_at'>) {
  const fits = (sms: Sms) =>
    sms.mobile === String(wanted.mobile) && sms.scene === wanted.scene && sms.code === String(wanted.code)
  if (!world.sms.some((sms) => fits(sms) && sms.sent_at > now() - 300)) throw refuse(400, '验证码错误或已过期')
  world.sms = world.sms.filter((sms) => !fits(sms))
}

export const people: Domain = {
  seed() {
    const users = seedUsers()
    // These sign-ins outlive a new world, so that a change in the sandbox signs nobody out.
    const tokens = new Map(Object.keys(heroes).map((name, i) => [`token-of-the-${name}`, users[i]]))
    return { users, tokens, sms: [], phones: new Set() }
  },

  services: {
    '/api/getSms': ({ world, body }) => {
      if (!/^1[3-9]\d{9}$/.test(body.mobile)) throw refuse(400, '手机号格式错误')
      sendSms(world, String(body.mobile), Number(body.scene))
    },
  },

  sockets: {
    '/sandbox/phone': ({ world, peer }) => {
      world.phones.add(peer)
      return { close: () => void world.phones.delete(peer) }
    },
  },
}
