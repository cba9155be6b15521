/*
 * Measures the planner beside a vault of 10,000 notes: once while all of them are listed, and once
 * while a task is ticked with and without a log of completions. Both scenes prepare the same
 * folder and then open it as the vault. The second compares two planners that differ only in the
 * setting for the log.
 */
import { tenYears } from '../planners'
import { manyRounds } from '../rounds'
import { longestFrameUnder, type Scene, wholeWork } from '../scene'
import { runUntilStored, type Tab } from '../tab'
import { addedUnder } from '../table'
import { complete, undo } from './editing'
import { lastSyncedKey, openVault } from './vault'

/**
 * Makes 100 folders of 100 empty notes in the browser's private storage, one folder after another
 * and the notes of each at once. The folder must be there before the vault is opened.
 */
async function connect(tab: Tab) {
  await tab.run(`(async () => {
    const vault = await (await navigator.storage.getDirectory()).getDirectoryHandle('vault', { create: true })
    for (let part = 0; part < 100; part++) {
      const folder = await vault.getDirectoryHandle('Part ' + part, { create: true })
      await Promise.all(Array.from({ length: 100 }, (_, note) =>
        folder.getFileHandle('Note ' + part + '-' + note + '.md', { create: true })))
    }
  })()`)
  await openVault(tab)
}

const syncNow = `
  dispatchEvent(new MouseEvent('mousedown'))
  document.querySelector('[aria-label=Obsidian]').click()`

export const vaultNotes: Scene = {
  address: '/?layout=classic',
  prepare: connect,
  async round(tab) {
    // The pass before has stored its time, and may not have ended.
    await tab.page.locator('[aria-label=Obsidian]:not([title^=Syncing])').waitFor()
    // The step ends when a new time of syncing is stored, which is why the next round first waits
    // for the title to change.
    await tab.step('10,000 notes listed', () => runUntilStored(tab, lastSyncedKey, syncNow))
  },
  measures: [{ ...wholeWork, limits: [] }, longestFrameUnder(50)],
}

/** The first planner logs nothing. */
export const loggedTicks: Scene = {
  address: '/?layout=classic',
  compared: [
    tenYears(),
    { ...tenYears(), settings: { 'dar-adarave-obsidian-config': { completionLogEnabled: true } } },
  ],
  prepare: connect,
  // The undo has no name of its own here; it only makes the task ready to be ticked again.
  async round(tab) {
    await complete(tab, 'a tick logged in the vault')
    await undo(tab, '')
  },
  measures: [{ ...wholeWork, limits: [addedUnder(7)] }],
  rounds: manyRounds,
}
