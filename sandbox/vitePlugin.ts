/*
 * Puts a sandbox in front of the app inside Vite's own server, so that page and services share one
 * origin. Requests pass the middlewares in the order they are added: the two fixed addresses, then
 * videos, pictures and documents, then the sandbox, and last Vite itself. Sockets come in through
 * the server's upgrade event instead. Both ways read the one `sandbox` variable, which a restart
 * replaces.
 */
import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { resolve } from 'node:path'
import { getRequestListener, type HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { transformWithOxc, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import { WebSocketServer } from 'ws'
import { sendDocument } from './files/documents.ts'
import { drawPicture } from './files/pictures.ts'
import { sendVideo } from './files/videos.ts'
import { tryoutPage } from './tryout/preview.ts'
import { createSandbox } from './world.ts'

/** The services' addresses; all others are the app's own. */
const isOurs = (url = '') =>
  /^\/((api|im|orderfood|village-chat|map|bucket|payments|images)(\/|\?|$)|sandbox\/\w+$)/.test(url)

/**
 * HTML without a closing body tag comes back unchanged.
 */
const withScript = (html: string) =>
  html.replace('</body>', '<script type="module" src="/sandbox/page.js"></script></body>')

async function sendPageScript(_request: IncomingMessage, response: ServerResponse) {
  // Read and stripped of its types at each request, so an edit shows at the next reload.
  const { code } = await transformWithOxc(readFileSync(new URL('page.ts', import.meta.url), 'utf8'), 'page.ts')
  response.setHeader('Content-Type', 'text/javascript').end(code)
}

/** Serves the sandbox beside the app, sockets too, in development and in preview. */
export function sandboxPlugin(): Plugin {
  function serve({ middlewares, httpServer }: ViteDevServer | PreviewServer) {
    let sandbox = createSandbox()
    const answer = getRequestListener(
      (request, env) =>
        sandbox.fetch(request).catch(() => {
          // The connection was told to break. Had no answer begun, the browser would ask again by itself.
          const { outgoing } = env as HttpBindings
          // Two bytes are promised and one is sent, so the browser sees an answer cut short. The
          // constant returned next keeps the listener from writing one of its own.
          outgoing.writeHead(200, { 'Content-Length': 2 }).write(' ', () => outgoing.destroy())
          return RESPONSE_ALREADY_SENT
        }),
      { overrideGlobalObjects: false },
    )
    // Must stand before the isOurs check, which matches this address too. Sockets already open
    // keep talking to the old world.
    middlewares.use('/sandbox/restart', (_request, response) => {
      sandbox = createSandbox()
      response.end()
    })
    middlewares.use('/sandbox/page.js', sendPageScript)
    middlewares.use(sendVideo)
    middlewares.use(drawPicture)
    middlewares.use(sendDocument)
    middlewares.use((request, response, next) => (isOurs(request.url) ? answer(request, response) : next()))

    // Without a server of its own it takes only the upgrades handed to it, which leaves room for
    // Vite's socket on the same port.
    const sockets = new WebSocketServer({ noServer: true })
    httpServer?.on('upgrade', (request, socket, head) => {
      if (!isOurs(request.url)) return // Vite's own socket, which reloads the page
      sockets.handleUpgrade(request, socket, head, (peer) => {
        const talk = sandbox.connect(new URL(request.url!, 'ws://sandbox'), peer)
        if (!talk) return peer.close()
        // Messages arrive as buffers, hence the conversion.
        peer.on('message', (text) => talk.message?.(String(text)))
        peer.on('close', () => talk.close?.())
      })
    })
  }

  /** The built page knows nothing of the sandbox, so the script is added on the way out. */
  function servePreview(server: PreviewServer) {
    serve(server)
    server.middlewares.use(tryoutPage())
    const { root, build } = server.config
    server.middlewares.use((request, response, next) => {
      // Matches `/` and `/index.html`, with or without a query. Other paths go on to the preview's
      // own files.
      if (!/^\/(index\.html)?(\?|$)/.test(request.url ?? '')) return next()
      const html = readFileSync(resolve(root, build.outDir, 'index.html'), 'utf8')
      response.setHeader('Content-Type', 'text/html').end(withScript(html))
    })
  }

  return {
    name: 'sandbox',
    configureServer: serve,
    configurePreviewServer: servePreview,
    // A `server` is there only in development, so a build keeps its page free of the script.
    transformIndexHtml: (html, { server }) => (server ? withScript(html) : html),
  }
}
