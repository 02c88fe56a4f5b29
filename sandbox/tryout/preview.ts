import { createServer, type Connect, type ViteDevServer } from 'vite'

/** The built app holds no page of the sandbox, so a preview makes it from its source once somebody asks for it. */
export function tryoutPage(): Connect.NextHandleFunction {
  const base = '/tryout/'
  let source: Promise<ViteDevServer> | undefined
  return async (request, response, next) => {
    if (/^\/sandbox\/?$/.test(request.url!)) return response.writeHead(302, { Location: `${base}sandbox/` }).end()
    if (!request.url!.startsWith(base)) return next()
    source ??= createServer({
      base,
      cacheDir: 'node_modules/.vite-tryout',
      server: { middlewareMode: true, hmr: false, ws: false, watch: null },
    })
    ;(await source).middlewares(request, response, next)
  }
}
