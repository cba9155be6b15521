/*
 * Opens the page's IndexedDB from a test and returns the list of records kept there.
 */
import type { Page } from '@playwright/test'

interface StoredDo {
  id: string
  title: string
  progress: string
  deleted: boolean
  planSnapshot: object | null
}

/** What the database holds of what was really done. */
export const readLedger = (page: Page) =>
  page.evaluate(async () => {
    const request = indexedDB.open('tolvane-ruza')
    // Runs when the database is new. Without the store, transaction() would throw; with it, the
    // answer is an empty list.
    request.onupgradeneeded = () => request.result.createObjectStore('kv')
    await new Promise(resolve => {
      request.onsuccess = resolve
    })
    const reading = request.result.transaction('kv').objectStore('kv').get('records')
    await new Promise(resolve => {
      reading.onsuccess = resolve
    })
    request.result.close()
    return (reading.result ?? []) as StoredDo[]
  })
