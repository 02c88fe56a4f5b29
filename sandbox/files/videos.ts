/*
 * Serves .webm files from the videos folder beside this module, whole or as the byte range asked
 * for, and hands requests for anything else on to next().
 */
import { existsSync, readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'

/** Answers for the videos of the remote services; players ask for them in parts. */
export function sendVideo(request: IncomingMessage, response: ServerResponse, next: () => void) {
  const name = /^\/images\/video\/(\w+\.webm)/.exec(request.url ?? '')?.[1]
  const file = name && new URL(`videos/${name}`, import.meta.url)
  if (!file || !existsSync(file)) return next()
  const film = readFileSync(file)
  const part = /^bytes=(\d+)-(\d*)$/.exec(request.headers.range ?? '')
  const from = Number(part?.[1] ?? 0)
  // An open end as in "bytes=200-" becomes Infinity and is cut to the last index: a film of 1000
  // bytes answers 200-999/1000.
  const to = Math.min(Number(part?.[2] || Infinity), film.length - 1)
  response.setHeader('Content-Type', 'video/webm').setHeader('Accept-Ranges', 'bytes')
  if (part) response.writeHead(206, { 'Content-Range': `bytes ${from}-${to}/${film.length}` })
  response.end(film.subarray(from, to + 1))
}
