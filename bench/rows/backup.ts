import { handled } from '../planners'
import { longestFrameUnder, type Scene, worstFrame } from '../scene'
import type { Tab } from '../tab'
import { undo } from './editing'

const lastWriteKey = 'dar-adarave-folder-backup-live-last'
const lastWrite = (tab: Tab) => tab.run<string>(`localStorage['${lastWriteKey}']`)

/** Some seconds after an edit, the whole planner goes into a folder, while somebody goes on typing. */
export const folderBackup: Scene = {
  address: '/?layout=classic',
  async prepare(tab) {
    // In place of a folder that the user would pick.
    await tab.run('window.showDirectoryPicker = () => navigator.storage.getDirectory()')
    await tab.press('', 'b')
    await tab.page.getByRole('button', { name: /^Auto-Backup/ }).click()
    await tab.page.getByRole('button', { name: 'Choose folder…' }).click()
    await tab.page.getByText(/^Last saved/).waitFor()
    await tab.page.goto('/')
    await tab.page.getByText(handled.title).first().waitFor({ state: 'attached' })
  },
  async round(tab) {
    const field = tab.page.getByLabel('快速添加待办')
    const before = await lastWrite(tab)
    await field.fill('Feed the cat')
    await tab.press('', 'Enter')
    // The browser takes in what was stored: that is in other rows.
    await tab.page.waitForTimeout(1500)
    do {
      await tab.type('key while a folder is written', 'Bread ')
    } while ((await lastWrite(tab)) === before)
    const written = await lastWrite(tab)
    await field.fill('')
    await field.blur()
    await undo(tab, '')
    await tab.page.waitForFunction(([key, time]) => localStorage.getItem(key) !== time, [
      lastWriteKey,
      written,
    ] as const)
  },
  measures: [longestFrameUnder(50), worstFrame],
}
