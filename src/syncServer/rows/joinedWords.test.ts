/*
 * Plays random writes, ticks and syncs on three simulated devices that share one set of rows, then
 * lets them meet and compares their copies of a single task. Every written word is unique, so a
 * lost or doubled one shows in the final lists.
 */
import fc from 'fast-check'
import { expect, it } from 'vitest'
import type { SyncData } from '../../sync/merge/syncData'
import { emptyPlanner } from '../../sync/simulation/deeds.fixture'
import { sharedRows } from './sharedRows.fixture'

const start = Date.UTC(2026, 2, 10, 9)

interface Noted {
  title: string
  id: string
  notes: string
  completed: boolean
  lastModified: string
}

const taskIn = (data: SyncData) => (data.tasks as Noted[])[0] as Noted

/** Three devices have a task. They write into its notes, tick it and meet in any order. */
function openDevices() {
  // One clock serves all devices and moves a second per change, so no two edits bear the same
  // stamp.
  let now = start
  const rows = sharedRows()
  const first: Noted = {
    id: 'a',
    title: 'Shop',
    notes: 'milk',
    completed: false,
    lastModified: new Date(start).toISOString(),
  }
  const devices = [0, 1, 2].map(index => {
    // Only the first device starts with the task. The others get it in the first `meet`, which
    // therefore has to come before any step.
    let state: SyncData = { ...emptyPlanner, routinesDate: '2026-03-10', tasks: index === 0 ? [first] : [] }
    const take = (data: SyncData) => {
      state = data
    }
    return { data: () => state, take, connection: rows.connect({ now: () => now, data: () => state, take }) }
  })
  return {
    devices,
    change(index: number, changes: (task: Noted) => Partial<Noted>) {
      now += 1000
      const device = devices[index]
      if (!device) return
      const task = taskIn(device.data())
      device.take({
        ...device.data(),
        tasks: [{ ...task, ...changes(task), lastModified: new Date(now).toISOString() }],
      })
    },
    async meet() {
      // One round is not enough: what the last device sends reaches the others only when they sync
      // again, and what they join from it has to travel back.
      for (const { connection } of [...devices, ...devices, ...devices]) await connection.sync('stored', async () => {})
    },
  }
}

/**
 * With `sync` listed twice, about half of the steps are syncs.
 */
const step = fc.record({ device: fc.nat(2), deed: fc.constantFrom('write', 'tick', 'sync', 'sync') })

it('keeps all that several devices write into the notes of a task, and comes to the same on each', () =>
  fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 20 }), async steps => {
      const { devices, change, meet } = openDevices()
      await meet()
      const words = ['milk']
      for (const { device, deed } of steps) {
        if (deed === 'sync') await devices[device]?.connection.sync('stored', async () => {})
        else if (deed === 'tick') change(device, ({ completed }) => ({ completed: !completed }))
        else {
          // `push` returns the new length, so the first word is `w2`; the empty placeholder is
          // then replaced by it.
          const word = `w${words.push('')}`
          words[words.length - 1] = word
          change(device, ({ notes }) => ({ notes: `${notes}\n${word}` }))
        }
      }
      await meet()
      const [one, ...others] = devices.map(({ data }) => taskIn(data()))
      for (const other of others) expect(other).toEqual(one)
      // Sorted, since joining may order the lines otherwise than they were written.
      expect(one?.notes.split('\n').filter(Boolean).sort()).toEqual(words.sort())
    }),
    { numRuns: 300 },
  ))
