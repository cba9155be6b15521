/*
 * Opens the planner with one kind of nonsense after another in its settings and expects a day to
 * be shown still. The settings are what a new planner has written by itself plus those in
 * `further`. They are read once, before anything is spoiled, and then written back with the
 * nonsense at depth 0, 1, 2 and 3 in turn.
 */
import { expect, guest, test } from './fixture'

/** Beside what a new planner writes by itself. */
const further = {
  'dar-adarave-ics-calendars': [{ id: 'club', name: 'Club', url: 'https://club.example/a.ics', color: 'bg-red-500' }],
  'dar-adarave-cloud-sync-config': {
    enabled: true,
    provider: 'webdav',
    webdavUrl: 'https://dav.example',
    username: 'a',
  },
  'dar-adarave-day-windows': { defaults: { start: '06:30', stop: '22:00' }, '2026-03-11': { start: '07:00' } },
  'dar-adarave-event-notes': { club: { text: 'Bring shoes', updatedAt: '2026-03-11T08:00:00.000Z' } },
  'dar-adarave-weather-coords': { lat: 52.5, lon: 13.4 },
  'tolvane-vault-db-sync-config': { enabled: true },
  'tolvane-vault-config': { vaultUrl: 'https://sync.example', vaultId: 'home', vaultToken: 'secret' },
  'tolvane-intent-config': { enabled: true, webdavUrl: 'https://dav.example', username: 'a', appPassword: 'b' },
  'tolvane-users': [{ id: 'u', syncId: 'u', name: 'Ann', color: 'bg-red-500' }],
}

const nonsense = [true, 5, -1, 1e300, null, '', 'soon', [], [null], {}]

/** The value with all its parts of that depth replaced. */
function withOddParts(value: unknown, depth: number, odd: unknown): unknown {
  // For { defaults: { start: '06:30' } }, depth 0 gives the nonsense itself, depth 1 { defaults:
  // odd } and depth 2 { defaults: { start: odd } }. What ends sooner, such as a bare number at
  // depth 1, stays as it is.
  if (depth === 0) return odd
  if (Array.isArray(value)) return value.map(part => withOddParts(part, depth - 1, odd))
  if (!(value instanceof Object)) return value
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, withOddParts(part, depth - 1, odd)]))
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

for (const odd of nonsense) {
  test(`the planner opens with ${JSON.stringify(odd)} in every part of its settings`, async ({ page }) => {
    const today = page.locator('[data-day-header]').first()
    await page.goto('/?layout=classic')
    await expect(today).toBeVisible()
    // The planner may go on writing settings after the day is visible; read too early, some would
    // be missing.
    await expect.poll(() => page.evaluate('localStorage.length')).toBeGreaterThan(60)
    const written: Record<string, string> = await page.evaluate('({ ...localStorage })')
    const settings = Object.entries({ ...written, ...further }).map(([key, value]) => [
      key,
      typeof value === 'string' ? parsed(value) : value,
    ])
    for (const depth of [0, 1, 2, 3]) {
      const texts: Record<string, string> = Object.fromEntries(
        settings.map(([key, value]) => [key, JSON.stringify(withOddParts(value, depth, odd))]),
      )
      // The guest's entries come last, so that they stay sound whatever was spoiled.
      await page.evaluate(stored => Object.assign(localStorage, stored), { ...texts, ...guest })
      await page.goto('/?layout=classic')
      await expect(today, `at depth ${depth}`).toBeVisible()
    }
  })
}
