import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { createLogger, defineConfig } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import { preloadLayout } from './scripts/preloadLayout.ts'
import { passwordLock } from './server/relayLocks.ts'
import { withRelays } from './server/relays.ts'

// The help dialog shows it.
process.env.VITE_BUILD_TIME = new Date().toISOString()

// The catalogs stand in "public" and are part of the program on purpose; Vite would warn of it at every page load.
const logger = createLogger()
const { warn } = logger
logger.warn = (text, options) => text.includes('/public/locales/') || warn(text, options)

export default defineConfig(({ command }) => ({
  customLogger: command === 'serve' ? logger : undefined,
  // Not the port of the built page: its service worker would answer here with yesterday's files.
  server: { host: '127.0.0.1', port: Number(process.env.PORT ?? 5173) },
  // "sideEffects" in package.json keeps the screens that a feature's index.ts names out of the first load.
  build: {
    // The oldest browsers in which the planner works. What they lack of the functions in use, platform/platformShims.ts adds.
    target: ['chrome111', 'edge111', 'firefox128', 'safari16.4', 'ios16.4'],
    modulePreload: { polyfill: false },
    // A style sheet of its own would keep a screen waiting for one more request.
    cssCodeSplit: false,
    // In kB. The first load is few large files on purpose, as each further one would be a request: the usual 500 would warn.
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            // A new version seldom changes these two.
            { name: 'packages', test: /node_modules/, tags: ['$initial'] },
            { name: 'english', test: /locales[\\/]en[\\/]/ },
            { name: 'program', tags: ['$initial'] },
            // Else each icon that two screens share would be a request of its own.
            { name: 'icons', test: /lucide-react/, minShareCount: 2 },
          ],
        },
      },
    },
  },
  plugins: [
    react(),
    tailwindcss(),
    preloadLayout(),
    {
      name: 'relays',
      configureServer({ middlewares }) {
        middlewares.use((request, response, next) => withRelays(() => next(), passwordLock)(request, response))
      },
    },
    VitePWA({
      injectRegister: false,
      filename: 'worker.js',
      // Each layout has its own, in "public".
      manifest: false,
      workbox: {
        // Screens load on demand, also offline: all files are kept from the first visit on. Of the languages, the page
        // itself keeps the one in use.
        globPatterns: ['**/*.{js,css,html,woff2,png,svg,webmanifest}'],
        globIgnores: ['storage-bridge.html', 'service-worker.js', 'notification-press.js'],
        importScripts: ['/notification-press.js'],
        // The page's parameters choose the layout; every other address is the server's to answer.
        navigateFallbackAllowlist: [/^\/(\?|$)/],
        clientsClaim: true,
        inlineWorkboxRuntime: true,
      },
    }),
  ],
}))
