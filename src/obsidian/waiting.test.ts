// @vitest-environment happy-dom
import fc from 'fast-check'
import { beforeEach, expect, it } from 'vitest'
import type { TextStore } from '../platform/textStore'
import type { NoteOperation } from '../vaultText/notes/applyNoteOperation'
import { memoryVault } from './access/memoryVault.fixture'
import { type Delivery, deliverWaiting, withWaiting } from './waiting'
import { addWaiting, readWaiting } from './waitingList'

const date = '2026-03-04'
const path = `${date}.md`
let texts: Map<string, string>
/**
 * The arrows look texts up at each call, so a new Map put there is an empty store for the code
 * under test as well. A missing key reads as null, which the waiting list takes for an empty list.
 */
const store: TextStore = {
  read: key => texts.get(key) ?? null,
  write: (key, text) => void texts.set(key, text),
  remove: key => void texts.delete(key),
}
/**
 * The clock in milliseconds. It stands still until a test moves it on.
 */
let ms: number
beforeEach(() => {
  texts = new Map()
  // Not zero: a delivery stamps this into writtenAt, where 0 means that the edit is being tried
  // and gives no time to look again.
  ms = 1_000_000
})

/**
 * The origin is the text the typing began with. The merge needs it to tell what was typed from
 * what the note has gained elsewhere.
 */
const typed = (content: string, origin: string): NoteOperation => ({
  type: 'wiki_note_write',
  noteName: date,
  content,
  origin,
})
const add = (operation: NoteOperation) => addWaiting(store, operation, new Date(ms))
const deliver = (vault: ReturnType<typeof memoryVault>, parts: Partial<Delivery> = {}) =>
  deliverWaiting({
    store,
    vault: { access: vault.root, settings: {} },
    now: () => ms,
    present: record => record,
    onFailure: () => {},
    ...parts,
  })

it('keeps an edit until the note has held it for ten seconds', async () => {
  const vault = memoryVault({ [path]: 'milk' })
  add({ type: 'task_append', date, task: { title: 'Call', blockId: 'ab' } })
  // Stamped at 1,000,000 and due at 1,010,000, so 10,000 are left.
  expect(await deliver(vault)).toBe(10_000)
  // An editor that was open saves what it knows.
  vault.save(path, 'milk\nbread')
  expect(withWaiting(readWaiting(store), { date }, vault.read(path))).toContain('Call')
  ms += 10_000
  await deliver(vault)
  // The rest is over, the line is missing, and so it is written a second time. That stamps the
  // edit anew, and it has to rest again.
  expect(vault.read(path)).toBe('milk\nbread\n\n- [ ] Call ^tl-ab')
  ms += 10_000
  // This time the note needs no change, which is what takes the edit off the list.
  expect(await deliver(vault)).toBeNull()
  expect(readWaiting(store)).toEqual([])
})

it('leaves alone what somebody has done to a written line since the planner was closed', async () => {
  const vault = memoryVault({ [path]: 'milk' })
  add(typed('milk\nbread', 'milk'))
  await deliver(vault)
  vault.save(path, 'milk')
  // An hour is far beyond the two minutes after which a written edit is dropped without a look at
  // the note. After ten seconds the missing bread would have been written again.
  ms += 3_600_000
  // The entries are evaluated from left to right, so the note and the list are read after the
  // delivery has ended.
  expect([await deliver(vault), vault.read(path), readWaiting(store)]).toEqual([null, 'milk', []])
})

it('keeps one text for a day offline, and lets no failed note hold up another', async () => {
  const vault = memoryVault({ [path]: 'milk\neggs', 'Garden.md': 'x' })
  const failures: unknown[] = []
  add(typed('milk 2 l', 'milk'))
  vault.beforeClose = async file => {
    if (file === path) throw new Error('full')
  }
  await deliver(vault, { onFailure: record => failures.push(record.type) })
  // The failed edit has no writtenAt, so this text takes its place and keeps the origin "milk". A
  // second record would have made three in the count below.
  add(typed('milk 2 l\nbread', 'milk 2 l'))
  add({ type: 'wiki_note_write', noteName: 'Garden', content: 'x\ny', origin: 'x' })
  await deliver(vault, { onFailure: record => failures.push(record.type) })
  expect([failures, vault.read('Garden.md')]).toEqual([['wiki_note_write', 'wiki_note_write'], 'x\ny'])
  vault.beforeClose = async () => {}
  await deliver(vault)
  // The day's one record and the Garden's, both just written and still resting.
  expect(readWaiting(store)).toHaveLength(2)
  expect(vault.read(path)).toBe('milk 2 l\nbread\neggs')
})

it('writes descriptions beside what the editor writes, and waits for a note that is away', async () => {
  const vault = memoryVault()
  const describe = (content: string, rest: { origin?: string; mode?: string }) =>
    add({ type: 'project_note_description', path: 'House.md', content, ...rest })
  describe('A roof', { mode: 'merge' })
  const failures: string[] = []
  await deliver(vault, { onFailure: (_, error) => failures.push((error as Error).message) })
  // A description doesn't create its note: the missing one counts as a failure, and the edit stays
  // on the list.
  expect([failures.length, vault.notes.size]).toEqual([1, 0])

  vault.save('House.md', '# House\r\n\r\n## Log\r\n')
  await deliver(vault)
  // Without the mode this is a whole text and no longer an addition. Once it is written, the
  // addition before it leaves the list, although its own ten seconds aren't over.
  describe('A red roof', { origin: 'A roof' })
  vault.save('House.md', '# House\r\nA roof\r\n\r\n## Log\r\nbought\r\n')
  await deliver(vault)
  // What the first one added has been changed since, and doesn't come back.
  for (let round = 0; round < 3; round++) {
    ms += 10_000
    await deliver(vault)
  }
  expect(vault.read('House.md')).toBe('# House\r\nA red roof\r\n\r\n## Log\r\nbought\r\n')
  expect(readWaiting(store)).toEqual([])
})

it('drops a line whose task was deleted meanwhile', async () => {
  const vault = memoryVault()
  add({ type: 'task_append', date, task: { title: 'Call' } })
  // Null from present takes the edit off the list before the vault is touched, so not even an
  // empty note is made.
  expect(await deliver(vault, { present: () => null })).toBeNull()
  expect([vault.notes.size, readWaiting(store).length]).toEqual([0, 0])
})

it('keeps a line whose task another window has just added', async () => {
  const vault = memoryVault()
  add({ type: 'task_append', date, task: { title: 'Call' } })
  // Undefined means not known yet: the edit is passed over without a stamp, and the next delivery
  // can try it at once.
  await deliver(vault, { present: () => undefined })
  await deliver(vault)
  expect(vault.read(path)).toContain('Call')
})

it('brings each typed line into the note once, whoever else writes and whatever fails', async () => {
  const step = fc.constantFrom('type', 'deliver', 'fail', 'editor', 'stale editor', 'wait')
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 25 }), async steps => {
      // beforeEach runs once for the whole test, not for each of the 300 runs, so the list is
      // emptied here.
      texts = new Map()
      const vault = memoryVault({ [path]: 'start' })
      let shown = 'start'
      let open = 'start'
      const words: string[] = []
      const type = (who: string) => {
        // The running number makes each word unique, as in mine0, theirs1, mine2, so a line that
        // came in twice can be told from two typed lines.
        words.push(`${who}${words.length}`)
        return words.at(-1)
      }
      for (const step of steps) {
        if (step === 'type') {
          const base = shown
          shown += `\n${type('mine')}`
          add(typed(shown, base))
        } else if (step === 'editor') vault.save(path, `${vault.read(path)}\n${type('theirs')}`)
        else if (step === 'stale editor') {
          // It has read the note before the last delivery, and saves within ten seconds.
          open += `\n${type('theirs')}`
          vault.save(path, open)
        } else if (step === 'wait') ms += 10_000
        else {
          vault.beforeClose = async () => {
            if (step === 'fail') throw new Error('no')
          }
          // Read before the delivery, so a later stale save lacks what this one writes.
          open = vault.read(path) ?? ''
          await deliver(vault)
        }
      }
      vault.beforeClose = async () => {}
      // The steps may end with edits untried, failed or written over. Several rounds, ten seconds
      // apart, give them time to be written, to rest and to be found in place.
      for (let round = 0; round < 4; round++) {
        await deliver(vault)
        ms += 10_000
      }
      const lines = vault.read(path)?.split('\n') ?? []
      const mine = words.filter(word => word.startsWith('mine'))
      // Sorted, because the order of the lines isn't promised, while a lost or doubled one still
      // shows. The editor's lines aren't checked: its own stale save may drop them.
      expect(lines.filter(line => line.startsWith('mine')).sort()).toEqual(mine.sort())
      expect(readWaiting(store)).toEqual([])
    }),
    { numRuns: 300 },
  )
})
