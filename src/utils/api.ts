import {
  getStore,
  openPages,
  pages,
  relaunch,
  removeStore,
  request,
  RequestError,
  setStore,
  toast,
  topPage,
  whileSent,
  withLoading,
  type Reply,
} from '@/host'
import {
  awaitAnswer,
  doubtful,
  HandledError,
  isUnsettled,
  isWordKept,
  keepWord,
  mayBeDone,
  timedOut,
  useRereading,
} from './failures'
import {
  currentToken,
  endSignIn,
  isLeavingSignIn,
  isSignInPage,
  openSignIn,
  promptLogin,
  setEnterPage,
} from './session'
import { settings } from './settings'

/**
 * What the services are sent, and what they answer, by address. Whoever owns a record declares the services that tell it:
 *
 *     declare module '@/utils/api' {
 *       interface Services {
 *         '/api/goodsCate': () => Category[]
 *         '/api/ma/goods/goodsServices/:goods': (sent: { goods: number }) => { items: GoodsService[] }
 *         '/api/followDel': (sent: { type: number; object_id: number }) => void
 *         'GET /im/room/chats/items': (sent: { pages: number; limit: number }) => Chat[]
 *         '/api/bodyContent cate_id=2': (sent: PageRequest & { farm_id?: number }) => { list: Film[] }
 *       }
 *     }
 *
 * `:goods` is filled in from the field `goods` of what is sent. Where a service answers by kind, each kind has an
 * address of its own, and the field at its end is sent along. The sandbox serves the same table.
 *
 * Addresses and fields bear the services' own names, slips included: `tittle`, `woner`, `is_wonner`. Renamed here and in
 * the sandbox they would pass every check, and fail with the real services.
 */
export interface Services {}
export type ServiceAddress = keyof Services & string
type MainAddress = ServiceAddress & `/api/${string}`
export type Answer<Address extends ServiceAddress> = ReturnType<Services[Address]>
/** The addresses that answer with something. */
export type Question = { [Address in ServiceAddress]: void extends Answer<Address> ? never : Address }[ServiceAddress]

/** What a service is sent, but for whoever asks: that the client adds. */
export type Sent<Address extends ServiceAddress> =
  Parameters<Services[Address]> extends [infer Fields] ? Fixed<Fields> : object
type Fixed<Whole> = Whole extends object ? { readonly [Name in keyof Whole]: Fixed<Whole[Name]> } : Whole

// TypeScript finds a field too many in a plain literal alone. In a variable or a spread a misspelt one would pass where
// the right one may be missing, and what it holds be lost: so `Exactly` forbids all names that the service doesn't know.
type NamesIn<Whole> = Whole extends unknown ? keyof Whole : never
type FieldOf<Whole, Name> = Whole extends unknown ? (Name extends keyof Whole ? Whole[Name] : never) : never
type RowOf<Whole> = Whole extends readonly (infer Row)[] ? Row : never
type Exactly<Given, Known> = Given extends readonly (infer Row)[]
  ? readonly Exactly<Row, RowOf<Known>>[]
  : Given extends object
    ? { [Name in keyof Given]: Name extends NamesIn<Known> ? Exactly<Given[Name], FieldOf<Known, Name>> : never }
    : Given
/** What is sent to a service: its fields, and no others. */
export type Message<Address extends ServiceAddress, Given> = Given & Exactly<Given, Sent<Address>>
/** The addresses that can be asked without a field. */
export type Fieldless = { [Address in ServiceAddress]: object extends Sent<Address> ? Address : never }[ServiceAddress]

/** A record of which its server may leave out some fields, or have nothing in them. */
export type Lacking<Whole, Field extends PropertyKey> = Omit<Whole, Field> & Partial<Pick<Whole, Field & keyof Whole>>

/** What every answer of the main server looks like. */
export interface ApiResponse<Data = unknown> {
  code: number
  data: Data
  message: string
  msg?: string
  warning_code?: number
  warning_msg?: string
  /** Why an order was refused. */
  err_content?: { err_type: string; err_data: unknown }
}

/** Sent without saying who asks. */
const loginFreePaths = ['/api/getPhone', '/api/loginWeChat', '/api/getSessionKey', '/api/registerWeChat']

const bearer = () => {
  const token = currentToken()
  return token ? `Bearer ${token}` : ''
}
/**
 * Servers write `null` where they have nothing. Without these fields default values work; `data` itself keeps its
 * null, which says that there is none. Where ids are texts, "0" is nobody's, as 0 is, and kinds of things are numbers.
 */
export function tidy(value: unknown) {
  if (!value || typeof value !== 'object') return
  const record = value as Record<string, unknown>
  for (const [name, inner] of Object.entries(value)) {
    if (inner === null && !Array.isArray(value)) delete record[name]
    else if (name === 'cate_id' ? /^\d+$/.test(inner) : name.endsWith('_id') && inner === '0')
      record[name] = Number(inner)
    else tidy(inner)
  }
}

const identity = () => ({ user_id: getStore('user_id'), token: currentToken() })

/** Sends people away from a main server that keeps failing. */
const serverErrorGuard = {
  errors: [] as number[],
  alerted: false,
  handle5xxError() {
    const now = Date.now()
    this.errors = [...this.errors, now].filter((time) => now - time <= 3000)
    if (this.errors.length >= 5 && !this.alerted) {
      this.alerted = true
      const { route, fullPath } = openPages().at(-1)!
      if (!isSignInPage(route)) setEnterPage(fullPath)
      relaunch('/pages/login/loginOption', { err: 1 })
      setTimeout(() => (this.alerted = false), 5000)
    }
    return this.alerted
  },
}

/** The server wants a sign-in: say so, forget the user and lead to the sign-in page, once for a burst of refusals. */
function askForSignIn(sentToken: string | undefined) {
  if (sentToken !== currentToken() || getStore('isOut')) return // the answer belongs to an earlier sign-in
  if (!sentToken && isLeavingSignIn()) return
  setStore('isOut', 1)
  setTimeout(() => removeStore('isOut'), 2000)
  const page = openPages().at(-1)!
  if (isSignInPage(page.route)) return
  toast('请先登录!', { icon: 'error', mask: true })
  endSignIn(page.fullPath)
  setTimeout(() => {
    const { route, fullPath } = openPages().at(-1)!
    if (!isSignInPage(route)) openSignIn(fullPath) // people may have typed on
  }, 1000)
}

/** An answer came, but none of the server's: a gateway's error page, or nothing at all. What was asked may have been done. */
const unreadable = 'request:fail unreadable'
export const isUnreadable = (error: unknown) => error instanceof RequestError && error.errMsg === unreadable
/** To be thrown for an answer that doesn't name what was made: it may have been made all the same. */
export const unnamed = () => new RequestError(unreadable)
/** The answer, which must name what was made: one without any data counts as lost. */
export function named<Answer>(answer: Answer | null) {
  if (answer === null) throw unnamed()
  return answer
}

/** Takes an address of the table apart, and puts the values into their places. */
function questionOf(address: string, data: object) {
  const parts = address.split(' ')
  const method = parts[0]!.startsWith('/') ? 'POST' : parts.shift()!
  const [path, kind] = parts as [`/${string}`, string?]
  const fields: Record<string, unknown> = { ...data }
  if (kind) {
    const [name, value] = kind.split('=') as [string, string]
    fields[name] = /^\d+$/.test(value) ? Number(value) : value
  }
  const filled = path.replace(/:(\w+)/g, (_, name) => {
    const value = fields[name]
    if (value === undefined || value === '') throw new Error(`${address} needs "${name}"`)
    delete fields[name]
    return encodeURIComponent(String(value))
  }) as `/${string}`
  return { method, path: filled, fields }
}

/** Sends a question to any of the servers; their answer shows that the line works again. */
async function exchange(url: string, options: Parameters<typeof request>[1]) {
  const settle = awaitAnswer()
  const reply = await request<ApiResponse | undefined>(url, options)
  if (reply.data?.code === undefined) return reply
  settle()
  tidy(reply.data.data)
  return reply
}

/**
 * What users are told by default when a server refuses: each refusal, only codes 400 and 403, or nothing, where the
 * caller speaks or nobody needs to know. `'silent'`: nor when no answer comes.
 */
type Telling = 'always' | 'refusals' | 'never' | 'silent'

function tellRefusal(
  { code, message, msg }: Pick<ApiResponse, 'code' | 'message' | 'msg'>,
  telling: Telling,
  failure = '出了点问题，请再试一次',
) {
  const isRefusal = code === 400 || code === 403
  const words = message || (telling === 'always' && (msg || failure))
  if (words && (telling === 'always' || (telling === 'refusals' && isRefusal)))
    setTimeout(() => toast(words, { mask: true }), 50) // pages that have more to say speak right after it
}

/** How long a file may take to the main server, in ms: the network may be slow. */
export const fileTimeout = 5 * 60_000

async function post(path: `/${string}`, data: object, telling: Telling, failure?: string, hasFile = false) {
  const sentToken = currentToken()
  const header = {
    Accept: 'application/json',
    'Content-Type': 'application/json',
    'X-Client-Version': '1.0.0',
    Authorization: bearer(),
    'X-Client-Role': 'vmr_user',
    'X-Client-Channel': 'APP',
  }
  const body = loginFreePaths.includes(path) ? data : { ...identity(), ...data }
  const timeout = hasFile ? fileTimeout : undefined
  const reply = await exchange(settings.BASE_URL + path, { method: 'POST', header, data: body, timeout })
    .then((reply) => {
      if (reply.statusCode >= 500 && reply.statusCode < 600 && !hasFile) serverErrorGuard.handle5xxError()
      if (reply.data?.code === undefined) throw new RequestError(unreadable)
      return reply as Reply<ApiResponse>
    })
    .catch((error: RequestError) => {
      console.error(path, error.errMsg)
      if (error.errMsg === timedOut && !isWordKept() && telling !== 'silent') toast('请求超时!', { mask: true })
      throw error
    })

  const envelope = reply.data
  const code: unknown = envelope.code
  if (code === 401) {
    askForSignIn(sentToken)
    throw new HandledError('sign-in required')
  }
  if (code === 0) throw new HandledError('stopped by the server')
  if (typeof code === 'string' && /^\d+$/.test(code)) envelope.code = Number(code)
  if (envelope.code !== 200) tellRefusal({ ...envelope, code: code as number }, telling, failure)
  return reply
}

export interface RequestOptions {
  tell?: Telling
}

/**
 * Asks the main server, for the few who need more than `ask` gives: a code, a warning, a header. Every answer comes
 * back, refused ones too (their message is shown already). Where a sign-in is needed, the call ends with a `HandledError`.
 */
export function apiRequest<Address extends MainAddress & Fieldless>(
  address: Address,
): Promise<ApiResponse<Answer<Address> | null>>
export function apiRequest<Address extends MainAddress, const Given extends Sent<Address>>(
  address: Address,
  sent: Message<Address, Given>,
  options?: RequestOptions,
): Promise<ApiResponse<Answer<Address> | null>>
/** Asks the main server, and gives the headers of its answer, too. */
export function apiRequest<Address extends MainAddress, const Given extends Sent<Address>>(
  address: Address,
  sent: Message<Address, Given>,
  options: RequestOptions & { fullResponse: true },
): Promise<Reply<ApiResponse<Answer<Address> | null>>>
export async function apiRequest(
  address: string,
  data = {},
  { fullResponse = false, tell = 'refusals' as Telling } = {},
) {
  const { path, fields } = questionOf(address, data)
  const reply = await post(path, fields, tell)
  return fullResponse ? reply : reply.data
}

/** Asks the chat server under "/im", or the order-together rooms under "/orderfood"; the caller looks at the answer itself. */
export function imRequest<Address extends ServiceAddress, const Given extends Sent<Address>>(
  address: Address,
  sent: Message<Address, Given>,
): Promise<ApiResponse<Answer<Address> | null>>
export function imRequest(address: string, data: object = {}) {
  const { method, path, fields } = questionOf(address, data)
  return askRooms(method, path, fields)
}

async function askRooms(method: string, path: string, data: object) {
  const base = path.startsWith('/im/') ? settings.IM_BASE_URL : settings.ORDER_FOOD_BASE_URL
  const header = {
    Accept: 'application/json',
    'Content-Type': 'application/json',
    Authorization: bearer(),
    'X-Client-Role': 'vmr_user',
    'X-Client-Channel': 'WECHAT',
  }
  const url = base + path.replace(roomServers, '')
  return (await exchange(url, { method, header, data })).data
}
const roomServers = /^\/(im|orderfood)(?=\/)/

export interface AskOptions extends RequestOptions {
  /** What users read where the server refuses without a reason. */
  failure?: string
  /** It carries a file: that may take long, and where several fail at once their form stays, to try them again. */
  hasFile?: boolean
  /** Whoever leaves before the answer loses nothing, as after a like: the phone's back key doesn't wait for it. */
  mayLeave?: boolean
}

async function answerTo(address: string, data: object, { tell = 'always', failure, hasFile }: AskOptions) {
  const { method, path, fields } = questionOf(address, data)
  if (!roomServers.test(path)) return (await post(path, fields, tell, failure, hasFile)).data

  const envelope = await askRooms(method, path, fields)
  if (envelope?.code === undefined) throw new RequestError(unreadable)
  if (envelope.code === 401 && tell === 'always') {
    promptLogin()
    throw new HandledError('sign-in required')
  }
  if (envelope.code !== 200) tellRefusal(envelope, tell, failure)
  return envelope
}

/**
 * Asks a service; gives its answer, null where it has nothing to tell, or `undefined` when it refused. Only codes 400 and
 * 403 speak, unless `tell` or `failure` want more. Code 500 is no refusal: the server has failed, as a broken line does,
 * which says nothing about what was asked for.
 */
export function ask<Address extends Question & Fieldless>(address: Address): Promise<Answer<Address> | null | undefined>
export function ask<Address extends Question, const Given extends Sent<Address>>(
  address: Address,
  sent: Message<Address, Given>,
  options?: AskOptions,
): Promise<Answer<Address> | null | undefined>
export async function ask(address: string, data: object = {}, options: AskOptions = {}) {
  const { failure, tell = failure ? 'always' : 'refusals' } = options
  const reply = await answerTo(address, data, { ...options, tell })
  if (reply.code === 500)
    throw tell === 'always' ? new HandledError('the server has failed') : new RequestError(unreadable)
  return reply.code === 200 ? (reply.data ?? null) : undefined
}

/** Has a service do something; true once it has. When it refused, the user has been told why. */
export function submit(address: Fieldless): Promise<boolean>
export function submit<Address extends ServiceAddress, const Given extends Sent<Address>>(
  address: Address,
  sent: Message<Address, Given>,
  options?: AskOptions,
): Promise<boolean>
export async function submit(address: string, data: object = {}, options: AskOptions = {}) {
  const work = answerTo(address, data, options).then(({ code }) => code === 200)
  return options.mayLeave ? work : whileSent(work)
}

/**
 * Changes something that the page shows; true once it is done. What was refused has mostly changed since the page was
 * read, and what got no answer may have been done: `reload` then brings the page up to date. It shows no notice of its
 * own, which would cover the word on the change; see `useRereading`.
 */
export function change<Address extends ServiceAddress, const Given extends Sent<Address>>(
  address: Address,
  sent: Message<Address, Given>,
  reload: (mayBeDone: boolean) => unknown,
  options?: AskOptions,
): Promise<boolean>
export async function change(
  address: ServiceAddress,
  data: object,
  reload: (mayBeDone: boolean) => unknown,
  options?: AskOptions,
) {
  const wanted = JSON.stringify([address, data])
  const page = topPage.value!
  async function send() {
    if (isUnsettled(wanted)) return // it may be done: first the page must know
    return withLoading(submit(address, data as never, options)).catch((error) => {
      if (!mayBeDone(error)) throw error
      keepWord(wanted)
    })
  }
  const isDone = await send()
  if (isDone) {
    keepWord()
    return true
  }
  if (isDone === undefined) toast(doubtful)
  const handleFailure = useRereading()
  const readAnew = async () => {
    try {
      await reload(isDone === undefined)
    } catch (error) {
      handleFailure(error, () => pages.value.includes(page) && readAnew())
    }
  }
  // The next tap must find the page as it is now, if its user is still there. On a broken line that can take long.
  await (isDone === undefined || page !== topPage.value ? readAnew() : withLoading(readAnew()))
  return false
}
