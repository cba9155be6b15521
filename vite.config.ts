import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'

// The help dialog shows it.
process.env.VITE_BUILD_TIME = new Date().toISOString()

export default defineConfig({
  // Not the port of the built page: its service worker would answer here with yesterday's files.
  server: { host: '127.0.0.1', port: Number(process.env.PORT ?? 5173) },
  plugins: [
    react(),
    tailwindcss(),
    VitePWA({
      injectRegister: false,
      includeManifestIcons: false,
      filename: 'worker.js',
      manifest: {
        name: 'HUSH Duzaruz',
        short_name: 'Duzaruz',
        description: 'HUSH Duzaruz — 给今天一点秩序，也给自己一点空间。',
        lang: 'zh-CN',
        theme_color: '#ffffff',
        background_color: '#ffffff',
        icons: [
          { src: '/icon-192.png', sizes: '192x192', type: 'image/png' },
          { src: '/icon-512.png', sizes: '512x512', type: 'image/png' },
          { src: '/icon-maskable-512.png', sizes: '512x512', type: 'image/png', purpose: 'maskable' },
        ],
      },
      workbox: {
        // Other languages and screens load on demand, also offline: all files are kept from the first visit on.
        globPatterns: ['**/*.{js,css,html,woff2,png,svg}'],
        globIgnores: ['storage-bridge.html', 'service-worker.js'],
        // The page's parameters choose the layout; every other address is the server's to answer.
        navigateFallbackAllowlist: [/^\/(\?|$)/],
        clientsClaim: true,
        inlineWorkboxRuntime: true,
      },
    }),
  ],
})
