import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'

// A zone with summer time, the same on every machine: dates that are only right in UTC fail here.
process.env.TZ = 'Europe/Berlin'

export default defineConfig({
  plugins: [react()],
  test: {
    include: ['src/**/*.test.{ts,tsx}', '{server,hosted,scripts}/**/*.test.ts'],
    // Generous, so that a busy machine fails nothing.
    testTimeout: 30_000,
    hookTimeout: 120_000,
  },
})
