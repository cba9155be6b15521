/*
 * Runs loading, saving and taking over against a store in memory, mostly through `openWindow`,
 * which gives a window its own states and its own `known` texts. Two windows on one store play two
 * browser windows: both load the same texts, change them apart, and the later save has to merge.
 * Other tests narrow the store's `room`, damage its texts or lose one, and check that nothing is
 * overwritten or half written. A test has to open its windows before it changes the store if they
 * are meant to start from the same state.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { SharedSetter } from '../../core/members'
import { fromSync, jsonSlice, type StoredSlice, textSlice } from '../../core/storedSlice'
import { type KnownTexts, loadPlanner } from './loadPlanner'
import { takeOver } from './otherWindows'
import { fakeState, fakeStore } from './plannerStore.fixture'
import { savePlanner, waitingChange } from './savePlanner'

interface Item {
  id: string
  title?: string
  lastModified?: string
}

const item = (id: string, title = '', minute = 0): Item => ({
  id,
  title,
  lastModified: `2026-03-01T10:${String(minute).padStart(2, '0')}:00.000Z`,
})

/** A window on a store, with two lists between which items move and a map. */
function openWindow(store: ReturnType<typeof fakeStore>) {
  // What this window last loaded or saved. It must not be shared between windows, or one would
  // take the other's writes for its own.
  const known: KnownTexts = new Map()
  const day = fakeState<Item[]>([])
  const inbox = fakeState<Item[]>([])
  const notes = fakeState<Record<string, { text: string; lastModified: string }>>({})
  const url = fakeState<string | null>(null)
  // `day` and `inbox` name the same `deletedIds`, so they form one unit that is taken over and
  // written together. `notes` and `url` are units of their own and can succeed when the lists
  // fail.
  const slices = [
    jsonSlice('day', day, { deletedIds: 'deleted' }),
    jsonSlice('inbox', inbox, { deletedIds: 'deleted' }),
    jsonSlice('notes', notes),
    textSlice('url', url),
  ]
  loadPlanner(slices, store, known)
  const save = () => savePlanner(slices, store, known)
  // Records the loaded states as saved, so that a later save finds only what the test has changed.
  save()
  // Only the two lists are taken over here; `notes` and `url` are merged by a save alone.
  return { day, inbox, notes, url, save, takeOver: () => takeOver(slices.slice(0, 2), store, known) }
}

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}))

it('loads what it has saved, and a second start writes nothing', () => {
  const store = fakeStore()
  const first = openWindow(store)
  first.day([item('a', 'Tea')])
  first.notes({ '2026-03-01': { text: 'Rain', lastModified: '2026-03-01T10:00:00.000Z' } })
  first.url('https://example.org')
  expect(first.save()).toMatchObject({ written: true, edited: true })

  // The spy has to be there before the second window opens, since `openWindow` saves too.
  const write = vi.spyOn(store, 'write')
  const second = openWindow(store)
  expect([second.day.now(), second.notes.now(), second.url.now()]).toEqual([
    first.day.now(),
    first.notes.now(),
    'https://example.org',
  ])
  expect(write).not.toHaveBeenCalled()
})

it('saves what a sync brought without a sign of an edit, and a later edit with one', () => {
  const window = openWindow(fakeStore())
  window.day(fromSync([item('a')]))
  expect(window.save()).toMatchObject({ written: true, edited: false })
  // Spreading makes a new array without the mark of the sync, so the list now counts as the user's
  // edit.
  window.day([...window.day.now(), item('b')])
  expect(window.save()).toMatchObject({ written: true, edited: true })
})

// More than 200 entries count as long, so 365 do and 7 don't. A text is neither list nor map and
// isn't long at any length.
it.each([
  ['a list of hundreds', Array.from({ length: 365 }, (_, index) => item(`${index}`)), true],
  ['a year of days', Object.fromEntries(Array.from({ length: 365 }, (_, day) => [`day ${day}`, { water: 1 }])), true],
  ['a week of days', Object.fromEntries(Array.from({ length: 7 }, (_, day) => [`day ${day}`, { water: 1 }])), false],
  ['a long text', 'x'.repeat(365), false],
])('knows what takes long to write: %s', (_, value, isLong) => {
  // With an empty `known` nothing has been saved, so the slice counts as waiting.
  expect(waitingChange([jsonSlice<unknown>('key', fakeState<unknown>(value))], new Map()).isLong).toBe(isLong)
})

it('writes lists that share records together or not at all, and tries again', () => {
  const store = fakeStore()
  const window = openWindow(store)
  window.inbox([item('a', 'x'.repeat(500))])
  window.save()
  const before = [store.read('day'), store.read('inbox')]

  // The new `day` needs about 965 characters and can't fit into 700. `inbox` must then keep its
  // record too, or the record would be in neither stored list. The small `notes` are written all
  // the same.
  store.room = 700
  window.inbox([])
  window.day([item('a', 'x'.repeat(900))])
  window.notes({ today: { text: 'Small', lastModified: '' } })
  expect(window.save()).toMatchObject({ full: true, written: true })
  expect([store.read('day'), store.read('inbox')]).toEqual(before)
  expect(store.read('notes')).toContain('Small')

  // A failed unit isn't entered in `known`, so both lists still count as changed and this save
  // picks them up without a new edit.
  store.room = 2000
  expect(window.save()).toMatchObject({ full: false, edited: true })
  expect([store.read('day'), store.read('inbox')]).toEqual([JSON.stringify(window.day.now()), '[]'])
})

it('moves a record in a full store', () => {
  const store = fakeStore()
  const window = openWindow(store)
  window.inbox([item('a', 'x'.repeat(500))])
  window.save()
  // Exactly the room that the texts take now. The long record would need nearly twice that if it
  // were written to `day` while `inbox` still held it.
  store.room = [...store.texts.values()].join('').length
  window.day(window.inbox.now())
  window.inbox([])
  expect(window.save().full).toBe(false)
})

// Cut-off JSON, and valid JSON that isn't a list, make the whole text unreadable. A null among the
// entries of `inbox` is merely dropped, and the record beside it survives.
it.each(['[{"id":"a"', 'null', '{"id":"a"}'])('sets the unreadable text %s aside before it writes', text => {
  const store = fakeStore({ day: text, inbox: '[null,{"id":"b"}]' })
  const window = openWindow(store)
  expect(window.inbox.now()).toEqual([{ id: 'b' }])
  window.day([item('c')])
  window.save()
  expect(store.read('day-unreadable')).toBe(text)
  expect(store.read('day')).toContain('"c"')
})

it('leaves an unreadable text where it is while there is no room to set it aside', () => {
  const store = fakeStore({ day: 'broken' })
  const setAside = vi.spyOn(store, 'setAside').mockImplementation(() => false)
  const window = openWindow(store)
  window.day([item('c')])
  // The refusal to set the text aside is reported as a full store, and the edit stays unsaved. The
  // next save can then first move 'broken' away and write the list after it.
  expect(window.save()).toMatchObject({ full: true, setAside: false })
  expect(store.read('day')).toBe('broken')
  setAside.mockRestore()
  expect(window.save()).toMatchObject({ full: false, setAside: true })
  expect(store.read('day')).toContain('"c"')
})

it('keeps what two windows have written at the same time', () => {
  const store = fakeStore({ day: JSON.stringify([item('a'), item('b'), item('c')]), inbox: '[]' })
  // Both windows load a, b and c before either saves. One edits a and adds a record, the other
  // drops c and adds another; the second save has to keep all four changes.
  const [one, other] = [openWindow(store), openWindow(store)]
  one.day(list => [item('a', 'Edited', 1), ...list.slice(1), item('new here', '', 1)])
  one.notes({ monday: { text: 'Mine', lastModified: '1' }, both: { text: 'Later', lastModified: '2' } })
  other.day(list => list.slice(0, 2).concat(item('new there', '', 1)))
  other.notes({ tuesday: { text: 'Theirs', lastModified: '1' }, both: { text: 'Earlier', lastModified: '1' } })
  one.url('https://example.org')
  one.save()
  other.save()

  expect(JSON.parse(store.read('day') ?? '').map((task: Item) => task.title || task.id)).toEqual([
    'Edited',
    'b',
    'new there',
    'new here',
  ])
  // Both windows wrote the note `both`; the one stamped '2' beats the one stamped '1', though the
  // other window saved last.
  expect(Object.entries(other.notes.now()).map(([day, note]) => `${day}: ${note.text}`)).toEqual([
    'monday: Mine',
    'both: Later',
    'tuesday: Theirs',
  ])
  one.takeOver()
  expect(one.day.now()).toEqual(other.day.now())
  // After taking over, the window holds what the store has, so the two don't keep answering each
  // other with writes.
  expect(one.save()).toMatchObject({ written: false })
})

it('takes over an older copy that was brought back on purpose, but not over what has just been typed', () => {
  const store = fakeStore({ day: JSON.stringify([item('a', 'New', 5)]), inbox: '[]' })
  const window = openWindow(store)
  // The window has no change of its own at this point, so it follows the store even from a stamp
  // at 10:05 back to 10:01.
  store.write('day', JSON.stringify([item('a', 'Old', 1)]))
  window.takeOver()
  expect(window.day.now()).toEqual([item('a', 'Old', 1)])
  // This change isn't saved yet, so the stored copy from 10:00 must not replace what was typed at
  // 10:06.
  window.day([item('a', 'Typed', 6)])
  store.write('day', JSON.stringify([item('a', 'Older', 0)]))
  window.takeOver()
  expect(window.day.now()).toEqual([item('a', 'Typed', 6)])
})

it('never has a record in two lists, and loses none that moved while it was edited elsewhere', () => {
  const store = fakeStore({ day: '[]', inbox: JSON.stringify([item('a'), item('b')]) })
  const [one, other] = [openWindow(store), openWindow(store)]
  one.inbox([item('b')])
  one.day([item('a', 'Planned', 5)])
  // This window still has a in its `inbox` and renames it at 10:04. The move to `day` is stamped
  // 10:05 and wins, so a disappears from `inbox`, while the new name of b is kept.
  other.inbox([item('a', 'Renamed', 4), item('b', 'Renamed', 4)])
  one.save()
  other.save()
  expect([other.day.now(), other.inbox.now()]).toEqual([[item('a', 'Planned', 5)], [item('b', 'Renamed', 4)]])
})

it.each([
  ['2026-03-01T10:30:00.000Z', []],
  ['2026-03-01T10:10:00.000Z', ['Edited']],
])('an edit at 10:20 beats a removal unless the record was deleted later: %s', (deletedAt, titles) => {
  const store = fakeStore({ day: JSON.stringify([item('a')]), inbox: '[]' })
  const [one, other] = [openWindow(store), openWindow(store)]
  one.day([])
  // The deletion times belong to no slice here, so the test writes them itself, under the key that
  // both lists name. Deleted at 10:30 the record stays away; deleted at 10:10 it comes back with
  // the edit.
  store.write('deleted', JSON.stringify({ a: deletedAt }))
  one.save()
  other.day([item('a', 'Edited', 20)])
  other.save()
  expect(other.day.now().map(task => task.title)).toEqual(titles)
})

it('stores a long list as its plain JSON after every change', () => {
  const store = fakeStore()
  const window = openWindow(store)
  // The title contains a quote, brackets and a comma, which would show a text divided at the wrong
  // places. Each change starts from the list before it, which goes from 100 records to 100, 90,
  // 91, 1 and 0.
  const changes: ((list: Item[]) => Item[])[] = [
    () => Array.from({ length: 100 }, (_, id) => item(String(id), '茶 "[,]"')),
    list => list.with(0, item('0', 'First')),
    list => list.toSpliced(45, 10),
    list => [...list, item('last')],
    list => list.slice(-1),
    () => [],
  ]
  for (const change of changes) {
    window.day(change)
    window.save()
    expect(store.read('day')).toBe(JSON.stringify(window.day.now()))
  }
})

// The space in the first row shows whether the text was made anew: a copied list with the same
// records keeps its stored text to the letter.
it.each<[string, string, (stored: Item[]) => Item[], string]>([
  ['as it stands', '[{"id": "a"}]', stored => [...stored], '[{"id": "a"}]'],
  ['without its empty entries', '[null,{"id":"a"}]', stored => stored, '[{"id":"a"}]'],
  ['completed', '[{"id":"a"}]', stored => stored.map(one => ({ ...one, title: '' })), '[{"id":"a","title":""}]'],
  ['shortened', '[{"id":"a"},{"id":"b"}]', stored => stored.slice(0, 1), '[{"id":"a"}]'],
])('the first save leaves a loaded list %s', (_, text, complete, expected) => {
  const [store, known] = [fakeStore({ day: text }), new Map()]
  const slices = [jsonSlice('day', fakeState<Item[]>([]), { complete })]
  loadPlanner(slices, store, known)
  savePlanner(slices, store, known)
  expect(store.read('day')).toBe(expected)
})

it('writes an unchanged list again when the store has lost it', () => {
  const store = fakeStore()
  const window = openWindow(store)
  window.inbox([item('a')])
  window.save()
  store.remove('inbox')
  // Only `day` changes, but the save looks after its whole unit, and so `inbox` gets its lost text
  // back.
  window.day([item('b')])
  window.save()
  expect(store.read('inbox')).toBe(JSON.stringify([item('a')]))
})

/** Two windows with one slice each. */
function openTwo<T>(store: ReturnType<typeof fakeStore>, first: T, sliceOf: (state: SharedSetter<T>) => StoredSlice) {
  return [1, 2].map(() => {
    const [known, state]: [KnownTexts, SharedSetter<T>] = [new Map(), fakeState(first)]
    const slices = [sliceOf(state)]
    loadPlanner(slices, store, known)
    return { state, save: () => savePlanner(slices, store, known), takeOver: () => takeOver(slices, store, known) }
  })
}

it('removes what has become nothing, and other windows follow', () => {
  const store = fakeStore({ dismissed: 'true' })
  const [one, other] = openTwo<string | null>(store, null, state => ({
    ...textSlice('dismissed', state),
    clear: () => state(null),
  }))
  one?.state(null)
  // A text of null stands for nothing to store: the key is removed, and the removal counts as
  // written.
  expect([one?.save().written, store.read('dismissed')]).toEqual([true, null])
  other?.takeOver()
  expect([other?.state.now(), other?.save().written, store.read('dismissed')]).toEqual([null, false, null])
})

it('keeps the places of a list that means something only as a whole', () => {
  // In an ordinary list the nulls would be dropped and 'inbox' would slip to the first place.
  // `isWhole` keeps it at index 1.
  const store = fakeStore({ corners: '[null,"inbox",null,null]' })
  const kind = (stored: unknown) => stored as (string | null)[]
  const [one, other] = openTwo<(string | null)[]>(store, [], state =>
    jsonSlice('corners', state, { kind, isWhole: true }),
  )
  expect(other?.state.now()).toEqual([null, 'inbox', null, null])
  one?.state([null, 'inbox', null, 'done'])
  one?.save()
  other?.takeOver()
  expect(other?.state.now()).toEqual([null, 'inbox', null, 'done'])
})

it('looks at a stored list again only after another window has written', () => {
  const store = fakeStore({ day: '[]', inbox: '[]' })
  // Replaces the random number, so that both windows open and save in the same turn. An unchanged
  // turn means that the store needn't be read again.
  const turn = vi.spyOn(store, 'turnOfOthers').mockReturnValue(1)
  const [one, other] = [openWindow(store), openWindow(store)]
  const read = vi.spyOn(store, 'read')
  one.day([item('a')])
  one.save()
  expect(read).not.toHaveBeenCalled()

  other.inbox([item('b')])
  other.save()
  // The new turn makes the next save read the lists and find b, which the other window has written
  // meanwhile.
  turn.mockReturnValue(2)
  one.day(list => [...list, item('c')])
  one.save()
  expect([one.day.now(), one.inbox.now()]).toEqual([[item('a'), item('c')], [item('b')]])
})

it.each([
  [40, false],
  [2, true],
])('writes %i letters beyond Latin-1 in each record of a long list, and reads them again', (count, isNarrow) => {
  const store = fakeStore()
  const window = openWindow(store)
  // Always 200 characters. The typed backslash and u8336 look just like the escape of 茶 and must
  // come back as typed; ü is within Latin-1 and needs no escape.
  const title = '茶'.repeat(count) + '\\u8336 "ü'.padEnd(200 - count)
  window.day(Array.from({ length: 600 }, (_, id) => item(String(id), title)))
  window.save()
  // An escape takes six characters in place of one. Two letters lengthen a record by 10, forty
  // would by 200, and only the first list is stored narrow.
  expect(/^[\0-\xff]*$/.test(store.read('day') ?? '')).toBe(isNarrow)
  expect(openWindow(store).day.now()).toEqual(window.day.now())
  // The pieces that were cut for the long list are used again.
  window.inbox(window.day.now().slice(0, 300))
  window.save()
  expect(store.read('inbox')).toBe(JSON.stringify(window.inbox.now()))

  window.day(([first, ...others]) => [{ ...(first as Item), title: `${title}.` }, ...others])
  const others = [...store.texts].filter(([key]) => key !== 'day').map(([, text]) => text)
  // Room for the plain JSON and no more. The narrow text is longer, so its write fails as full and
  // the save has to try again without escapes.
  store.room = [...others, JSON.stringify(window.day.now())].join('').length
  expect(window.save().full, 'what fits without escapes').toBe(false)
  expect(openWindow(store).day.now()).toEqual(window.day.now())
})
