// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defaultHushProfile } from '../../accounts'
import { isPageBusy } from '../../core'
import type { JournalMeta } from '../calmRecords'
import { notSavedText } from '../useStoredState'
import { JournalPage } from './JournalPage'
import { buildJournalEntries } from './journalEntries'
import { type JournalDraft, withDeletedEntry, withPatchedEntry, withSavedEntry } from './noteChanges'

/**
 * Takes a single digit, since the day is put after a fixed 0.
 */
const entry = (day: number) => ({ date: `2025-03-0${day}`, text: `Day ${day}`, createdAt: `2025-03-0${day}T12:00:00Z` })
const threeDays = { 'entry:1': entry(1), 'entry:2': entry(2), 'entry:3': entry(3) }

/** Holds the journal that the page shows; `store` refuses everything while it is full. */
function Journal({ store, notify }: { store: { isFull: boolean }; notify(text: string): void }) {
  const [meta, setMeta] = useState<JournalMeta>(threeDays)
  const [selectedId, setSelectedId] = useState<string | null>(null)
  // Reads `store.isFull` at the moment of writing, so a case can change the plain object between
  // two presses without drawing anything again. A refused write leaves `meta` as it was.
  const write = (next: JournalMeta) => {
    if (!store.isFull) setMeta(next)
    return !store.isFull
  }
  // The id is fixed, so a case can add just one new entry.
  const save = (draft: JournalDraft) =>
    write(withSavedEntry(meta, 'entry:new', draft, new Date())) ? 'entry:new' : null
  return (
    <JournalPage
      entries={buildJournalEntries({}, meta)}
      profile={defaultHushProfile()}
      dark={false}
      selectedId={selectedId}
      onSelect={setSelectedId}
      onSave={save}
      onPatch={(id, fields) => write(withPatchedEntry(meta, id, fields))}
      onDelete={({ id }) => write(withDeletedEntry(meta, id, new Date()))}
      notify={notify}
    />
  )
}

function openJournal() {
  const store = { isFull: false }
  const notify = vi.fn()
  render(<Journal store={store} notify={notify} />)
  return { store, notify }
}
/**
 * A name given as a string has to match in full. The focus is set by hand because fireEvent.click,
 * unlike a real click, does not move it.
 */
const press = (name: string, index = 0) => {
  const button = screen.getAllByRole('button', { name })[index]
  if (!button) throw new Error(`No button ${name}`)
  button.focus()
  fireEvent.click(button)
}
const field = (name: string) => screen.getByRole('textbox', { name })
const type = (name: string, value: string) => fireEvent.change(field(name), { target: { value } })

beforeEach(() => {
  // Without a layout, nothing counts as visible.
  vi.spyOn(HTMLElement.prototype, 'checkVisibility').mockReturnValue(true)
})
// Unmounts the page and puts the real `fetch` back, so that no case meets what an earlier one
// left.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

// Goes through two refusals, first of an entry and then of a private note. Both times the typed
// text must still be there.
it('keeps what was written when the store is full', () => {
  const { store, notify } = openJournal()
  store.isFull = true
  press('写点什么')
  type('日记内容', 'Fog over the river')
  press('保存日记')
  // The whole list of calls is compared: the refusal is told once, and nothing claims that the
  // entry was saved.
  expect(notify.mock.calls).toEqual([[notSavedText]])
  expect(field('日记内容')).toHaveProperty('value', 'Fog over the river')
  expect(isPageBusy()).toBe(true)

  store.isFull = false
  press('保存日记')
  expect(notify).toHaveBeenLastCalledWith('日记已保存。')
  expect(screen.queryByRole('dialog')).toBeNull()
  expect(screen.getByRole('article').textContent).toContain('Fog over the river')

  // The text of the note must also outlive the way back to the list, which unmounts the detail
  // page. The button there is found by its bare name, because the refused note adds no number to
  // it.
  store.isFull = true
  type('私人小纸条', 'Take a coat')
  press('发送')
  expect(field('私人小纸条')).toHaveProperty('value', 'Take a coat')
  press('返回日记列表')
  press('查看小纸条')
  expect(field('私人小纸条')).toHaveProperty('value', 'Take a coat')
})

// The new entry is not liked, so it would be missing from the list if saving did not reset the
// filter.
it('shows a new entry among the others, also when only liked ones were shown', () => {
  openJournal()
  press('只看喜欢')
  press('写点什么')
  type('日记内容', 'Snow at last')
  press('保存日记')
  press('返回日记列表')
  expect(screen.getByRole('button', { name: /Snow at last/ })).toBeTruthy()
})

it('fills in the temperature of a found city, and leaves it to the user', async () => {
  // One stub serves both lookups: an address with `/search` is answered with a city, any other
  // with 30 degrees and a time zone.
  vi.stubGlobal('fetch', async (address: string) =>
    Response.json(
      address.includes('/search')
        ? { results: [{ name: '广州', country: '中国', latitude: 23, longitude: 113 }] }
        : { current: { temperature_2m: 30 }, timezone: 'Asia/Shanghai' },
    ),
  )
  openJournal()
  press('写点什么')
  type('城市', '广州')
  press('搜索城市天气')
  // `press` throws until the button of the found city exists, and waitFor tries again until it
  // goes through.
  await waitFor(() => press('广州 中国'))
  await waitFor(() => expect(field('温度 / 天气')).toHaveProperty('value', '30°C'))
  // The zone shown is the one from the stubbed weather answer.
  expect(screen.getByText(/当前记录时区：Asia\/Shanghai/)).toBeTruthy()
  expect(screen.getByRole('status').textContent).toBe('已记录查询时的温度。不会随以后天气变化。')
})
