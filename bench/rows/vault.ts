/*
 * Measures the planner's regular pass over a vault of daily notes, once without news and once with
 * a new line in the note of today. `openVault` connects the vault and waits until it was read,
 * then `pass` moves the clock on and waits for the stored mark of the sync. `vaultBridge.ts` uses
 * `openVault` and the key of that mark as well.
 */
import { connectPageVault, type PageNote, writeNotes } from '../../tests/pageVault'
import { times } from '../chance'
import { handled, newPlanner } from '../planners'
import { today } from '../records'
import { longestFrameUnder, type Scene, wholeWork } from '../scene'
import { runUntilStored, type Tab } from '../tab'
import { under } from '../table'

export const lastSyncedKey = 'dar-adarave-obsidian-last-synced'

/** 90 notes with 2,000 lines. */
const notes = times(90, index => {
  // A date without a time is read as UTC and written back as UTC, so steps of 86,400,000 ms hit
  // each day once, whatever the local clock does in spring and autumn.
  const date = new Date(Date.parse(today) - index * 86_400_000).toISOString().slice(0, 10)
  const lines = times(22, line => {
    const time = line % 2 ? `${String(8 + (line >> 1)).padStart(2, '0')}:30 ` : ''
    return `- [${line % 3 ? 'x' : ' '}] ${time}Line ${line} of ${date}\n`
  })
  return { name: `${date}.md`, text: `# ${date}\n${lines.join('')}` }
})

/** Has the planner find a vault, and waits until it has read it. */
export async function openVault({ page }: Tab, notes: PageNote[] = []) {
  await connectPageVault(page, notes)
  await page.reload()
  await page.getByText(handled.title).first().waitFor({ state: 'attached' })
  await page.waitForFunction(key => localStorage.getItem(key), lastSyncedKey)
}

/** As every five minutes. */
const pass = (tab: Tab) => runUntilStored(tab, lastSyncedKey, 'probe.tick(300_000, 1)')

/** Ten years would leave no room in the store for 2,000 lines more: both planners are new. */
const withVault: Pick<Scene, 'address' | 'compared' | 'prepare'> = {
  address: '/?layout=classic',
  compared: [newPlanner(), newPlanner()],
  prepare: tab => openVault(tab, notes),
}

export const quietPass: Scene = {
  ...withVault,
  round: tab => tab.step('90 notes without news', () => pass(tab)),
  measures: [{ ...wholeWork, limits: [under(20, 'full')] }],
}

export const passWithNews: Scene = {
  ...withVault,
  async round(tab) {
    // A new title for each round, since one from an earlier round would already be in the store.
    const title = `New ${Math.random()}`
    await writeNotes(tab.page, [{ name: `${today}.md`, text: `- [ ] ${title}\n` }])
    await tab.step('90 notes with news', () => pass(tab))
    // A pass that overlooked the line would be quick, so its title is looked for in the stored
    // tasks.
    const hasArrived = await tab.run(`localStorage['dar-adarave-unscheduled'].includes('${title}')`)
    if (!hasArrived) throw new Error('The new line has not arrived')
  },
  measures: [{ ...wholeWork, limits: [] }, longestFrameUnder(50)],
}
