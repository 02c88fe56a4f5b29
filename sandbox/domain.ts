import type { Answers } from '../src/utils/api.ts'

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

export interface Call<Me = User | undefined> {
  world: World
  /** Who asks. Only the token tells it, never what else the request says. */
  me: Me
  /** The JSON, the fields of the form, or the query. Anybody may send anything: check before use. */
  body: any
  /** What stands for `:name` in the service's path. */
  params: Record<string, string>
  request: Request
  /** Headers that the answer will carry. */
  headers: Headers
}

/** Answers with the data of a good reply, with `reply()` when more stands beside the data, or with a whole Response. */
export type Service<Data = any> = (call: Call) => Given<Data> | Promise<Given<Data>>
type Given<Data> = Data | Reply<Data> | Response | (null extends Data ? undefined : never)

/** A service for people who are signed in; everybody else is asked to do so. */
export const signedIn =
  <Answer>(service: (call: Call<User>) => Answer) =>
  ({ me, ...call }: Call) => {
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
 * By address, as the app's table `Answers` has them: '/api/ma/coupon/receive/:id', 'GET /im/…' for another method than
 * POST, '/api/bodyContent cate_id=2' for one kind of a service that answers by kind.
 */
type Services = { [Address in keyof Answers]?: Service<Answers[Address]> } & { [address: Own]: Service }
/** What only the sandbox has, in the place of other companies' services. */
type Own =
  `${'' | 'GET '}/${'sandbox' | 'payments' | 'bucket' | 'map' | 'api/cameraPicture' | 'api/ledgerFile'}${string}`

export interface Domain {
  /** Its records in a new world. The domains before it in the list have theirs already. */
  seed?(world: World): Partial<World>
  services?: Services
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

/** An id that nothing else in this world has. */
export const newId = (world: World) => ++world.lastId

export const day = 86_400
/** In seconds, as the services count time. */
export const now = () => Math.floor(Date.now() / 1000)
/** Date and time as people read them where the farms are, wherever the sandbox runs: 2026-05-01 08:30:00. */
export const dateTime = (seconds: number) =>
  new Date(seconds * 1000).toLocaleString('sv-SE', { timeZone: 'Asia/Shanghai' })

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
