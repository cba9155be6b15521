// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { expect, it } from 'vitest'
import { toDateKey } from '../../lib/civilDate'
import { memoryVault } from '../access/memoryVault.fixture'
import { createPass } from './pass'
import type { PassPlanner } from './passPlanner'
import { plannerWithVault } from './planner.fixture'

it('reads the folder that is set when its turn comes', async () => {
  const today = toDateKey(new Date())
  const { root } = memoryVault({ [`${today}.md`]: 'Old folder', [`Daily/${today}.md`]: 'New folder' })
  const texts = new Map<string, string>()
  const settings = { dailyNotesPath: '' }
  const pass = createPass({
    store: {
      read: key => texts.get(key) ?? null,
      write: (key, text) => void texts.set(key, text),
      remove: key => void texts.delete(key),
    },
    // A fresh copy for each call, so that a path set later can't reach a vault already taken.
    vault: () => ({ access: Object.assign(root, { probe: async () => true }), settings: { ...settings } }),
    settings: () => ({ ...settings }),
    bridge: { way: () => null, startOver() {} },
  })
  const { state } = plannerWithVault()
  const free = { isWaiting: () => false, settlePerson() {}, mayRename: () => true }
  // A true from take counts as stored, so the round goes on to keep the agreement, from which
  // textOf answers.
  const planner = { now: state, take: () => true, ...free } as unknown as PassPlanner
  // Both are asked for while the path is still empty. The second waits for the first, so it looks
  // up its vault after the path has changed; one taken at the call would still read the old
  // folder.
  const rounds = [pass.run(planner, null), pass.run(planner, null)]
  settings.dailyNotesPath = 'Daily'
  await Promise.all(rounds)
  expect(pass.textOf(today)).toBe('New folder')
})
