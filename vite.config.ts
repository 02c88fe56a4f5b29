import { existsSync, readdirSync } from 'node:fs'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import type { Plugin } from 'postcss'
import Components from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin as VitePlugin } from 'vite'
import project from './package.json' with { type: 'json' }
import { otherLicenses } from './scripts/licenses.ts'
import { sandboxPlugin } from './sandbox/vitePlugin.ts'

const licenses = 'licenses.txt'

/** 24rpx becomes 24/750 of the column's width. Letters also follow the phone's text size, and stay readable. */
const rpx: Plugin = {
  postcssPlugin: 'rpx',
  Declaration(line) {
    if (!line.value.includes('rpx')) return
    const isText = /^font|font-size/.test(line.prop)
    const length = isText ? 'max(12px, calc($1 * var(--rpx) * var(--letters)))' : 'calc($1 * var(--rpx))'
    line.value = line.value.replace(/(-?\d*\.?\d+)rpx\b/g, length)
  },
}

/** Vant's icon font weighs 28 KB in every page that shows a toast; the app has its own. */
const noVantFont: Plugin = {
  postcssPlugin: 'no-vant-font',
  AtRule: { 'font-face': (rule) => void (String(rule).includes('vant-icon') && rule.remove()) },
  Rule: (rule) => void (/^\.van-icon-[\w-]+:before$/.test(rule.selector) && rule.remove()),
}

/** The map empties the tiles that it takes away: with no address in place of a `data:` picture, which the policy keeps out. */
const emptyTiles: VitePlugin = {
  name: 'empty-tiles',
  apply: 'build',
  transform: {
    filter: { id: /leaflet-src/ },
    handler: (code) => ({ code: code.replace(/'data:image.*?'/, "''"), map: null }),
  },
}

/** Where a setting leads. One that leads nowhere ends the build, or people would meet it on their phones. */
const originsOf = (name: string, addresses: string[] = []) =>
  addresses.filter(Boolean).map((address) => {
    if (/^(http|ws)s?:\/\//.test(address) && URL.canParse(address)) return new URL(address).origin
    throw new Error(`${name} has "${address}", but an address begins with https:// or wss://`)
  })

/**
 * The built page runs its own scripts alone, and talks to the addresses among the settings of the installation. It shows
 * no `data:` pictures: one that somebody has put into a text could freeze the phone of all who read it.
 */
function contentPolicy(): VitePlugin {
  let services = ''
  let cameras = ''
  const rules = () => [
    `default-src 'self'`,
    `script-src 'self'`,
    `style-src 'self' 'unsafe-inline'`,
    `img-src 'self' blob: https: ${services}`,
    `media-src 'self' blob: https: ${services}`,
    `font-src 'self' data: ${services}`,
    `connect-src 'self' blob: ws: wss: ${services}`,
    `worker-src 'self' blob:`,
    `frame-src 'self' ${services} ${cameras}`,
    `object-src 'none'`,
    `base-uri 'none'`,
    `form-action 'none'`,
  ]
  return {
    name: 'content-policy',
    apply: 'build',
    configResolved({ env }) {
      const addresses = Object.keys(env).filter((name) => /^VITE_\w+_URL$/.test(name))
      services = [...new Set(addresses.flatMap((name) => originsOf(name, [env[name]])))].join(' ')
      cameras = originsOf('VITE_CAMERA_URLS', env.VITE_CAMERA_URLS?.split(',')).join(' ')
    },
    transformIndexHtml: (html) =>
      html.replace(
        /<meta charset.*/,
        `$&\n    <meta http-equiv="Content-Security-Policy" content="${rules().join('; ')}" />`,
      ),
  }
}

/** Chrome then compiles what starts the app while it arrives, not piece by piece when a slow phone first runs it. */
const compiledEarly: VitePlugin = {
  name: 'compiled-early',
  apply: 'build',
  generateBundle: {
    order: 'post', // it counts only at the very top
    handler(_, files) {
      for (const file of Object.values(files))
        if (file.type === 'chunk' && file.isEntry) file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
    },
  },
}

/** Vite lists the licences of the modules; others come behind them. */
const allLicenses: VitePlugin = {
  name: 'all-licenses',
  apply: 'build',
  generateBundle: {
    order: 'post',
    handler(_, files) {
      const list = files[licenses]
      if (list?.type === 'asset') list.source += otherLicenses
    },
  },
}

/** What a phone does when somebody taps: `@/host` offers it to all, but the first screen needs none of it. */
const phone = /src.host.(apps|location|media|standIns.show)\.ts$/

// All that the app may import is prepared at the start: a library found later would reload the page, or a running test.
const vantStyles = readdirSync('node_modules/vant/es')
  .filter((part) => existsSync(`node_modules/vant/es/${part}/style/index.mjs`))
  .map((part) => `vant/es/${part}/style/index`)
const libraries = Object.keys(project.dependencies).filter((name) => name !== 'vant')

// A server with a port of its own gets a cache of its own, so that several can run in one folder.
const port = /--port[ =](\d+)/.exec(process.argv.join(' '))?.[1] ?? ''

export default defineConfig({
  cacheDir: `node_modules/.vite${port}`,
  resolve: { alias: { '@': new URL('./src', import.meta.url).pathname } },
  plugins: [
    vue({ template: { transformAssetUrls: false } }), // a shared picture's address would be a file of its own
    Components({ dirs: [], dts: false, resolvers: [VantResolver()] }),
    sandboxPlugin(),
    emptyTiles,
    contentPolicy(),
    compiledEarly,
    allLicenses,
  ],
  css: { postcss: { plugins: [rpx, noVantFont] } },
  build: {
    target: ['chrome94', 'safari15', 'ios15'], // the web views of phones that are some years old
    reportCompressedSize: false,
    license: { fileName: licenses },
    assetsInlineLimit: 0, // a small picture would become a `data:` one
    rolldownOptions: {
      treeshake: { moduleSideEffects: [{ test: phone, sideEffects: false }] },
      output: {
        // As short as may be: the file that starts the app names all others.
        chunkFileNames: 'assets/[name]-[hash:7].js',
        assetFileNames: 'assets/[name]-[hash:5][extname]',
        // What starts the app is one file, what many pages share another: a page then takes a handful of requests.
        codeSplitting: {
          groups: [
            {
              name: 'start',
              tags: ['$initial'],
              test: (file: string) => !phone.test(file),
              priority: 1,
              includeDependenciesRecursively: false,
            },
            { name: 'shared', minShareCount: 20 },
            // Each with all that it needs and that is in no file above.
            { name: 'people', test: /components.(PersonLine|FollowButton|BadgeLv|posts.PostCard)\.vue/ },
            { name: 'market', test: /features.market.Market\.vue/ },
            { name: 'discover', test: /features.discover.Discover\.vue/ },
            {
              name: 'forms',
              test: /forms.(FormRow|NumberRow|SwitchRow|ChoiceSheet|GrowingText|PictureField|PictureGrid|CoverPictures)\.vue/,
            },
            { name: 'picker', test: /forms.(MonthSheet|DateSheet)\.vue/ },
            { name: 'charts', test: /components.charts/ },
            {
              name: 'ledger',
              test: /ledger.(BookCover|\w+Row|TotalBudget|FilterPanel|ledger|budgets|scanMember|ScanMenu)\./,
              includeDependenciesRecursively: false, // others need some of them, too
            },
          ],
        },
      },
    },
  },
  optimizeDeps: { include: [...libraries, 'vant/es', ...vantStyles], noDiscovery: true },
})
