import { tenYears } from '../planners'
import { longestFrame, manyRounds, type Scene, wholeWork } from '../scene'
import { runUntilStored, type Tab } from '../tab'
import { addedUnder, under } from '../table'
import { complete, undo } from './editing'

const lastSyncedKey = 'dar-adarave-obsidian-last-synced'

/** A folder of the browser's own, in place of one that the user would show. */
async function connect(tab: Tab) {
  await tab.run(`(async () => {
    const vault = await (await navigator.storage.getDirectory()).getDirectoryHandle('Notes', { create: true })
    for (let part = 0; part < 100; part++) {
      const folder = await vault.getDirectoryHandle('Part ' + part, { create: true })
      await Promise.all(Array.from({ length: 100 }, (_, note) =>
        folder.getFileHandle('Note ' + part + '-' + note + '.md', { create: true })))
    }
    window.showDirectoryPicker = async () => vault
  })()`)
  await tab.page.getByRole('button', { name: 'Settings' }).click()
  await tab.page.getByRole('button', { name: 'Obsidian Integration' }).click()
  await tab.page.getByRole('button', { name: 'Select Vault' }).click()
  await tab.page.getByText('Sync complete').waitFor()
  await tab.page.keyboard.press('Escape')
}

const syncNow = `
  dispatchEvent(new MouseEvent('mousedown'))
  document.querySelector('[aria-label=Obsidian]').click()`

export const vaultNotes: Scene = {
  address: '/?layout=classic',
  prepare: connect,
  round: tab => tab.step('10,000 notes listed', () => runUntilStored(tab, lastSyncedKey, syncNow)),
  measures: [
    { ...wholeWork, limits: [] },
    { ...longestFrame, limits: [under(50, 'slowed')] },
  ],
}

/** The first planner logs nothing. */
export const loggedTicks: Scene = {
  address: '/?layout=classic',
  compared: [
    tenYears(),
    { ...tenYears(), settings: { 'dar-adarave-obsidian-config': { completionLogEnabled: true } } },
  ],
  prepare: connect,
  async round(tab) {
    await complete(tab, 'a tick logged in the vault')
    await undo(tab, '')
  },
  measures: [{ ...wholeWork, limits: [addedUnder(2)] }],
  rounds: manyRounds,
}
