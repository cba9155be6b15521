import type { Page } from '@playwright/test'

// A notes vault in a folder that the browser keeps for the page alone: it needs no permission, and no shell.

export interface PageNote {
  name: string
  text: string
}

/** Writes notes as another program would. A text goes below what a note holds already. */
export const writeNotes = (page: Page, notes: PageNote[]) =>
  page.evaluate(async notes => {
    const root = await (await navigator.storage.getDirectory()).getDirectoryHandle('vault', { create: true })
    for (const { name, text } of notes) {
      const handle = await root.getFileHandle(name, { create: true })
      const before = await (await handle.getFile()).text()
      const file = await handle.createWritable()
      await file.write(before + text)
      await file.close()
    }
  }, notes)

/** The vault that the planner finds when it is next opened, as if the user had shown it before. */
export async function connectPageVault(page: Page, notes: PageNote[]): Promise<void> {
  await writeNotes(page, notes)
  await page.evaluate(async () => {
    const root = await (await navigator.storage.getDirectory()).getDirectoryHandle('vault')
    const opening = indexedDB.open('tolvane-obsidian', 1)
    await new Promise((resolve, reject) => {
      opening.onupgradeneeded = () => opening.result.createObjectStore('handles')
      opening.onsuccess = resolve
      opening.onerror = reject
    })
    const writing = opening.result.transaction('handles', 'readwrite')
    writing.objectStore('handles').put(root, 'vault')
    await new Promise(resolve => {
      writing.oncomplete = resolve
    })
    opening.result.close()
    const key = 'dar-adarave-obsidian-config'
    const config = JSON.parse(localStorage.getItem(key) ?? '{}')
    localStorage.setItem(key, JSON.stringify({ ...config, enabled: true, vaultName: 'vault' }))
  })
}
