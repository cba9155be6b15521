/*
 * Checks, without a real vault, that appointments are filtered by owner and that ticking a task
 * changes its own line and no other. The second test sends each line through the same parser that
 * feeds the pane, then hands the result to tickTask.
 */
import type { App, TFile } from 'obsidian'
import { expect, it, vi } from 'vitest'
import { parseDailyNoteTasks } from '../src/vaultText/grammar/parseDailyNote'
import { type DayTask, eventsOfDay, tickTask } from './today'

// The package offers types and no code to run, so an import of it that survives would fail without
// this.
vi.mock('obsidian', () => ({}))

it('shows the owner of the vault no appointments of others in the household', () => {
  const date = '2026-03-11'
  const projections = ['ann', 'ben', undefined].map(userSyncId => ({
    userSyncId,
    events: [{ date, title: `of ${userSyncId}`, startTime: '10:00' }],
  }))
  const titles = (owner: string | null) => eventsOfDay(projections, date, owner).map(({ title }) => title)
  expect(titles('ann')).toEqual(['of ann', 'of undefined'])
  expect(titles(null)).toHaveLength(3)
})

it('ticks each line of a note for itself, and opens it again', async () => {
  // The titles overlap on purpose of the check: matching by part of a title would hit a neighbour.
  const titles = [
    'Buy milk',
    'milk',
    '09:00 Fetch milk',
    '2026-03-12 10:00 Fetch',
    'milk 📅 2026-03-11',
    'milk ^tl-aaaaaaaa',
  ]
  const lines = titles.map(title => `- [ ] ${title}`)
  let text = lines.join('\n')
  const vault = {
    read: async () => text,
    async process(_: TFile, change: (text: string) => string) {
      text = change(text)
    },
  }
  const app = { vault, workspace: { getLeavesOfType: () => [] } } as unknown as App
  for (const [index, line] of lines.entries()) {
    const { scheduledTasks, inboxTasks } = parseDailyNoteTasks(line, '2026-03-11')
    const [task] = [...scheduledTasks, ...inboxTasks]
    const shown = { file: {}, blockId: task?.obsidianBlockId ?? null, rawTitle: task?.obsidianRawTitle } as DayTask
    await tickTask(app, shown, true)
    // Comparing the whole text also catches a change in any other line.
    expect(text).toBe(lines.with(index, line.replace('[ ]', '[x]')).join('\n'))
    await tickTask(app, shown, false)
    expect(text).toBe(lines.join('\n'))
  }
})
