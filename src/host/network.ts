import { DeviceError } from './deviceError'

/** How bytes leave the app. Tests plug the stand-in services in here. */
export interface Transport {
  /** Whether the phone has any network. */
  isOnline(): boolean
  send(request: Request): Promise<Response>
  /** Sends a form and reports the percentage that has left the phone. */
  sendForm(url: string, form: FormData, signal: AbortSignal, onProgress: (percent: number) => void): Promise<Response>
  connect(
    url: string,
  ): Pick<WebSocket, 'send' | 'close' | 'readyState' | 'onopen' | 'onmessage' | 'onclose' | 'onerror'>
}

export const transport: Transport = {
  isOnline: () => navigator.onLine,
  send: (request) => fetch(request),

  // fetch() can't tell how much of a body has been sent.
  sendForm: (url, form, signal, onProgress) =>
    new Promise((resolve, reject) => {
      const call = new XMLHttpRequest()
      call.open('POST', url)
      call.upload.onprogress = ({ loaded, total }) => onProgress(total ? Math.round((loaded / total) * 100) : 0)
      call.onload = () => resolve(new Response(call.responseText || null, { status: call.status }))
      call.onerror = () => reject(new TypeError('no answer'))
      call.onabort = () => reject(new DOMException('aborted', 'AbortError'))
      signal.addEventListener('abort', () => call.abort())
      call.send(form)
    }),

  connect: (url) => new WebSocket(url),
}

/**
 * No answer arrived; `errMsg` is "request:fail timeout" when the time ran out, "request:fail abort" after an abort, and
 * "request:fail offline" when there was no network to begin with, so that nothing was sent.
 */
export class RequestError extends Error {
  constructor(readonly errMsg: string) {
    super(errMsg)
  }
}

export interface Reply<Body = unknown> {
  statusCode: number
  header: Headers
  data: Body
}

let answered = false
/** Some request of this run has been answered. */
export const hasAnswered = () => answered

async function answer<Body>(sent: Promise<Response>): Promise<Reply<Body>> {
  const response = await sent
  answered = true
  const text = await response.text()
  let data: unknown = text
  try {
    data = JSON.parse(text)
  } catch {
    // An error page of a proxy is handed on as it came.
  }
  return { statusCode: response.status, header: response.headers, data: data as Body }
}

/** Settles with the answer, or fails when the time has run out or `abort` was called. */
function inTime<Body>(timeout: number, start: (signal: AbortSignal) => Promise<Response>) {
  const control = new AbortController()
  let reason = ''
  const stop = (why: string) => {
    reason ||= why
    control.abort()
  }
  const timer = setTimeout(() => stop('timeout'), timeout)
  const stopped = new Promise<never>((_, reject) =>
    control.signal.addEventListener('abort', () => reject(new RequestError(`request:fail ${reason}`))),
  )
  const wasOnline = transport.isOnline() // a line that breaks later may have carried it all
  const sent = start(control.signal).catch((error) => {
    throw wasOnline ? error : new RequestError('request:fail offline')
  })
  const done = Promise.race([answer<Body>(sent), stopped])
    .catch((error) => {
      throw error instanceof RequestError ? error : new RequestError(`request:fail ${reason || error.message}`)
    })
    .finally(() => clearTimeout(timer))
  return { done, abort: () => stop('abort') }
}

interface RequestOptions {
  method?: string
  header?: Record<string, string>
  /** Travels as the query of a GET, else as JSON. */
  data?: object
  timeout?: number
}

export function request<Body>(url: string, { method = 'GET', header, data, timeout = 60_000 }: RequestOptions = {}) {
  const verb = method.toUpperCase()
  const address = new URL(url, location.href)
  if (verb === 'GET') {
    for (const [name, value] of Object.entries(data ?? {}))
      if (value !== undefined) address.searchParams.set(name, value)
  }
  const body = verb === 'GET' ? undefined : JSON.stringify(data ?? {})
  return inTime<Body>(timeout, (signal) =>
    transport.send(new Request(address, { method: verb, headers: header, body, signal })),
  ).done
}

const files = new Map<string, Blob>()
/** An address for a file of this device, until the app closes. */
export function pathTo(file: Blob) {
  const path = URL.createObjectURL(file)
  files.set(path, file)
  return path
}

/** Reads a file of this device, or a picture of a server. */
export async function readFile(path: string) {
  const file = files.get(path)
  if (file) return file // fetched, a film would be copied into the phone's memory
  const answer = await fetch(path)
  if (!answer.ok) throw new DeviceError(`readFile:fail ${answer.status}`)
  return answer.blob()
}

interface UploadOptions {
  url: string
  /** Path of a local file, as the picker gave it. */
  filePath: string
  name: string
  fileName?: string
  formData?: Record<string, string>
  timeout?: number
  onProgress?: (percent: number) => void
}

/** Posts a local file as a form; the file is the form's last part, as object storage wants it. */
export function upload<Body>({
  url,
  filePath,
  name,
  fileName = 'file',
  formData = {},
  timeout = 60_000,
  onProgress = () => {},
}: UploadOptions) {
  return inTime<Body>(timeout, async (signal) => {
    const form = new FormData()
    for (const [key, value] of Object.entries(formData)) form.append(key, value)
    form.append(name, await readFile(filePath), fileName)
    return transport.sendForm(new URL(url, location.href).href, form, signal, onProgress)
  })
}

interface SocketHandlers {
  open?(): void
  message?(text: string): void
  /** Something went wrong; `close` follows. */
  error?(): void
  close?(): void
  /** Both sides know that it is over, whoever ended it. */
  closed?(): void
}

/** Opens a socket; after `close()` none of the handlers is called any more, except `closed`. */
export function connectSocket(url: string, handlers: SocketHandlers) {
  let closed = false
  let socket: ReturnType<Transport['connect']>
  try {
    socket = transport.connect(url)
  } catch {
    // The error tells the address, which may hold a token: nobody may see it.
    setTimeout(() => closed || handlers.close?.())
    return { send: () => false, close: () => void (closed = true) }
  }
  const unlessClosed =
    <Event>(run: (event: Event) => void) =>
    (event: Event) =>
      void (closed || run(event))
  socket.onopen = unlessClosed(() => handlers.open?.())
  socket.onmessage = unlessClosed(({ data }: MessageEvent) => handlers.message?.(String(data)))
  socket.onerror = unlessClosed(() => handlers.error?.())
  socket.onclose = () => {
    handlers.closed?.()
    if (closed) return
    closed = true
    handlers.close?.()
  }
  return {
    /**
     * Sends a text; false when the socket is not open. Nor without a network: the browser would keep the text, and send
     * it when nobody expects it any more.
     */
    send(text: string) {
      if (socket.readyState !== 1 || !transport.isOnline()) return false
      socket.send(text)
      return true
    },
    close() {
      closed = true
      socket.close()
    },
  }
}
