/*
 * Checks the health import on plain data, without React or a real phone. A fake `read` answers
 * from a small table, so the cases show which counts rise, which habits come back as synced, and
 * what happens to withdrawn kinds. The last case checks how long an import counts as fresh.
 */
import { expect, it } from 'vitest'
import type { Habit } from './habits'
import { type HealthPerms, importHealth, isAutoSynced, withoutWithdrawn } from './healthImport'

const today = '2026-03-11'
const yesterday = '2026-03-10'
const fed = (id: string, unit: string, source: Habit['source'] = 'healthConnect') => ({ id, unit, source }) as Habit
const habits = [fed('walk', 'steps'), fed('sleep', 'min'), fed('other', 'steps', 'healthKit'), { id: 'tea' } as Habit]
const granted: HealthPerms = { steps: true, sleep: true }

function run(logs: Record<string, Record<string, number>>, phone: Record<string, number | null>, perms = granted) {
  // A key missing from the table gives null, meaning the phone doesn't say; the import skips that
  // day instead of taking it for zero.
  const read = (kind: string, date: string) => phone[`${kind} ${date}`] ?? null
  return importHealth({ habits, logs, perms, source: 'healthConnect', today, read })
}

it('raises counts and never lowers them; only what was heard today marks a habit as fed', () => {
  const logs = { [today]: { sleep: 300, tea: 1 }, [yesterday]: { walk: 400, sleep: 480 } }
  const phone = { [`sleep ${today}`]: 420, [`sleep ${yesterday}`]: 200, [`steps ${yesterday}`]: 450 }
  // Today's sleep rises from 300 to 420 and yesterday's walk from 400 to 450, while yesterday's
  // 200 loses to 480. Walk is absent from the ids because the phone gave no steps for today.
  expect(run(logs, phone)).toEqual({
    logs: { [today]: { sleep: 420, tea: 1 }, [yesterday]: { walk: 450, sleep: 480 } },
    syncedIds: ['sleep'],
  })
  expect(run(logs, { [`sleep ${today}`]: 240 })).toBeNull()
})

it('asks for nothing that the user has withdrawn', () => {
  // Steps are refused, so their 9 is not read. Sleep at null is still asked for, but the table has
  // no answer.
  expect(run({}, { [`steps ${today}`]: 9 }, { steps: false, sleep: null })).toBeNull()
  expect(run({}, { [`steps ${today}`]: 9 }, { steps: null, sleep: false })?.syncedIds).toEqual(['walk'])
})

it('drops what was counted today of withdrawn data', () => {
  const logs = { [today]: { walk: 9, sleep: 9, other: 9, tea: 9 }, [yesterday]: { walk: 9 } }
  expect(withoutWithdrawn(logs, habits, ['steps'], today)).toEqual({
    [today]: { sleep: 9, other: 9, tea: 9 },
    [yesterday]: { walk: 9 },
  })
  // The same object comes back, so state holding it sees no change.
  expect(withoutWithdrawn(logs, habits, [], today)).toBe(logs)
})

it('counts an import as fresh for a week', () => {
  const now = new Date('2026-03-11T12:00:00Z')
  const synced = (timestamp?: string) => isAutoSynced({ lastAutoSync: { timestamp } } as Habit, now)
  // Exactly seven days is already too old. A missing timestamp parses to NaN, which compares as
  // false.
  expect([synced('2026-03-04T12:00:01Z'), synced('2026-03-04T12:00:00Z'), synced()]).toEqual([true, false, false])
})
