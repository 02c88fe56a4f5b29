import type { Answer, Sent, Services } from '../src/utils/api.ts'

/** Somebody with an account. */
export interface User {
  user_id: number
  role_id: number
  mobile: string
  password: string
  openid: string
  unionid: string
  user_name: string
  header: string
  info: string
  /** 0 man, 1 woman; empty while not told. */
  sex: 0 | 1 | ''
  birthday: string
  province_id: number
  city_id: number
  /** Money in fen, and farm beans. */
  wallet: { balance: number; balance_nd: number }
}

/** All that the services know. Every domain adds its own records: `declare module './domain.ts' { interface World { … } }`. */
export interface World {
  lastId: number
  users: User[]
  /** Who is signed in with which token. */
  tokens: Map<string, User>
}

export interface Call<Me = User | undefined, Body = any> {
  world: World
  /** Who asks. Only the token tells it, never what else the request says. */
  me: Me
  /** The JSON, the fields of the form, or the query. Anybody may send anything: check before use. */
  body: Body
  /** What stands for `:name` in the service's path. */
  params: Record<string, string>
  request: Request
  /** Headers that the answer will carry. */
  headers: Headers
}

/** Answers with the data of a good reply, with `reply()` when more stands beside the data, or with a whole Response. */
export type Service<Data = any, Body = any> = (call: Call<User | undefined, Body>) => Given<Data> | Promise<Given<Data>>
type Given<Data> = Data | Reply<Data> | Response | (null extends Data ? undefined : never)

/** A service for people who are signed in; everybody else is asked to do so. */
export const signedIn =
  <Answer, Body = any>(service: (call: Call<User, Body>) => Answer) =>
  ({ me, ...call }: Call<User | undefined, Body>) => {
    if (!me) throw refuse(401, '请先登录')
    return service({ me, ...call })
  }

/** One end of a socket, as the sandbox sees it; the browser's, Node's and a test's sockets all fit it. */
export interface Peer {
  send(text: string): void
  close(): void
}
export interface Talk {
  message?(text: string): void
  close?(): void
}
/** Starts talking with somebody who connects, or closes the socket by returning nothing. */
export type Socket = (call: { world: World; me?: User; query: Record<string, string>; peer: Peer }) => Talk | undefined

/**
 * By address, as the app's table `Services` has them: '/api/ma/coupon/receive/:id', 'GET /im/…' for another method than
 * POST, '/api/bodyContent cate_id=2' for one kind of a service that answers by kind.
 */
type Serving = { [Address in keyof Services]?: Service<Answer<Address>, BodyOf<Address>> } & { [address: Own]: Service }
/** The fields that the table names, with whatever comes in them. */
export type BodyOf<Address extends keyof Services> = {
  [Name in Sent<Address> extends infer Fields ? (Fields extends unknown ? keyof Fields : never) : never]: any
}
/** What only the sandbox has, in the place of other companies' services. */
type Own =
  `${'' | 'GET '}/${'sandbox' | 'payments' | 'bucket' | 'map' | 'api/cameraPicture' | 'api/ledgerFile'}${string}`

/** Something that time brings by itself: an unpaid order ends, a restaurant accepts. */
export interface Due {
  /** Seconds; nothing happens before. */
  at: number
  /** Afterwards it must no longer be due. `now()` is the time of `at` meanwhile, so all that it writes is dated so. */
  happen(): void
}

export interface Domain {
  /** Its records in a new world. The domains before it in the list have theirs already. */
  seed?(world: World): Partial<World>
  /** What its records wait for. Whatever is due by now happens before a request is answered, the earliest first. */
  due?(world: World): Due[]
  services?: Serving
  sockets?: Record<string, Socket>
}

export class Reply<Data = unknown> {
  constructor(
    readonly data: Data,
    readonly more: object,
  ) {}
  get body() {
    return { code: 200, message: '', data: this.data, ...this.more }
  }
}
/** A good reply with more than its data, for example a warning. */
export const reply = <Data>(data: Data, more = {}) => new Reply(data, more)
/** A refusal, to be thrown: `throw refuse(400, '库存不足')`. */
export const refuse = (code: number, message: string, more?: object) => new Reply(null, { code, message, ...more })

/** The record that a request names, by a number or its text; refuses when there is none. */
export function find<Row, Key extends keyof Row>(rows: Row[], key: Key, id: unknown, otherwise = '内容不存在或已删除') {
  const row = rows.find((one) => String(one[key]) === String(id))
  if (!row) throw refuse(400, otherwise)
  return row
}

/** The rows of the page that a request asks for. */
export function onePage<Row>(
  rows: Row[],
  { current_page = 0, page_size = 10 }: { current_page?: number; page_size?: number },
) {
  const start = Number(current_page) * Number(page_size)
  return rows.slice(start, start + Number(page_size))
}

/** The record of somebody who hasn't told everything: servers then have null under these names. */
export const lacking = <Whole extends object, Name extends keyof Whole>(record: Whole, ...names: Name[]) =>
  ({ ...record, ...Object.fromEntries(names.map((name) => [name, null])) }) as Omit<Whole, Name>

/** The record of a server that has null for whatever is 0, false or an empty text under these names. */
export const sparse = <Whole extends object, Name extends keyof Whole>(record: Whole, ...names: Name[]) =>
  lacking(record, ...names.filter((name) => !record[name])) as Omit<Whole, Name>

/** An id that nothing else in this world has. */
export const newId = (world: World) => ++world.lastId

export const day = 86_400
let moment: number | undefined
/** In seconds, as the services count time. */
export const now = () => moment ?? Math.floor(Date.now() / 1000)

/** Does what was due by now, in its order and at its time. */
export function catchUp(world: World, domains: Domain[]) {
  for (let turn = 0; turn < 10_000; turn++) {
    const waiting = domains.flatMap((domain) => domain.due?.(world) ?? []).filter(({ at }) => at <= now())
    if (!waiting.length) return
    const next = waiting.reduce((one, other) => (other.at < one.at ? other : one))
    moment = next.at
    try {
      next.happen()
    } finally {
      moment = undefined
    }
  }
  throw new Error('Something stays due whatever happens')
}

// The sandbox goes by the clock of the farms, wherever it runs: China has one, without summer time.
const ahead = 8 * 3600
/** A moment on China's calendar; the months count from 1, the weekdays from Sunday, which is 0. */
export function calendar(seconds = now()) {
  const date = new Date((seconds + ahead) * 1000)
  return {
    year: date.getUTCFullYear(),
    month: date.getUTCMonth() + 1,
    day: date.getUTCDate(),
    weekday: date.getUTCDay(),
    hour: date.getUTCHours(),
  }
}
/** Midnight in China, at the beginning of a moment's day. */
export const startOfDay = (seconds = now()) => seconds - ((seconds + ahead) % day)
/** A full hour in China, this many days from today. */
export const atHour = (hour: number, days = 0) => startOfDay() + days * day + hour * 3600
/** Date and time as people read them in China: 2026-05-01 08:30:00. */
export const dateTime = (seconds: number) =>
  new Date((seconds + ahead) * 1000).toISOString().slice(0, 19).replace('T', ' ')
/** How old somebody is today who was born on a day such as 1990-05-12. */
export const ageOf = (birthday: string) =>
  calendar().year - parseInt(birthday) - Number(dateTime(now()).slice(5, 10) < birthday.slice(5))

/** The address of a drawn picture: an emoji on a soft ground. */
export const picture = (emoji: string) =>
  `/images/${Array.from(emoji, (sign) => sign.codePointAt(0)!.toString(16)).join('-')}.svg`

/** Chance that comes out the same in every new world: a whole number below `below`. */
export function chance(name: string) {
  let state = 0
  for (const sign of name) state = Math.imul(state ^ sign.codePointAt(0)!, 0x9e3779b1)
  return (below: number) => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) % below
  }
}
