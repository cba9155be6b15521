import { cpSync } from 'node:fs'
import { defineConfig } from 'vite'

// The notes app loads one file, and brings its own interface along.

export default defineConfig({
  publicDir: false,
  build: {
    target: ['chrome111', 'safari16.4', 'ios16.4'],
    emptyOutDir: false,
    lib: { entry: 'vaultPlugin/main.ts', formats: ['cjs'], fileName: () => 'main.js' },
    rolldownOptions: {
      external: ['obsidian'],
      // Some of these lines name notes, and others may read the notes app's console.
      treeshake: { manualPureFunctions: ['console.info'] },
    },
  },
  plugins: [
    {
      name: 'manifest',
      writeBundle({ dir }) {
        cpSync('vaultPlugin/manifest.json', `${dir}/manifest.json`)
      },
    },
  ],
})
