import { readdirSync } from 'node:fs'
import { expect, it } from 'vitest'

// On macOS and Windows, './HabitRing' would find habitRing.ts before HabitRing.tsx, and the page would not build.
it('has no two modules whose names differ only in case', () => {
  const modules = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(file => /(?<!\.test)\.tsx?$/.test(file))
    .map(file => file.replace(/\.tsx?$/, '').toLowerCase())
  expect(modules.filter((name, index) => modules.indexOf(name) !== index)).toEqual([])
})
