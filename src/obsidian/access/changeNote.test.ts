// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { changeNote, readNote } from './changeNote'
import { memoryVault } from './memoryVault.fixture'
import { listVaultNotes } from './noteFiles'
import { createVaultDirectoryHandle } from './vaultFolder'
import '../../../tests/english'

const settings = { dailyNotesPath: 'Daily', newNotesFolder: 'Tolvane' }
const open = (vault: ReturnType<typeof memoryVault>) => ({ access: vault.root, settings })

// Both changes start from 'a', but the lock by note name lets one run after the other. The first
// writes 'a\none', finds 'a\neditor' in its place before closing, drops its writer and starts
// again from the new text. The second then reads 'a\neditor\none', so both lines and the editor's
// stay.
it('loses neither of two changes at once, nor what an editor saves meanwhile', async () => {
  const vault = memoryVault({ 'Daily/2026-03-04.md': 'a' })
  let saves = 1
  vault.beforeClose = async path => {
    // The counter lets one save through. An editor that saved at each write would use up the five
    // attempts, and the change would throw.
    if (saves-- > 0) vault.save(path, `${vault.read(path)}\neditor`)
  }
  const add = (line: string) => changeNote(open(vault), { date: '2026-03-04' }, text => `${text}\n${line}`)
  await Promise.all([add('one'), add('two')])
  expect(vault.read('Daily/2026-03-04.md')).toBe('a\neditor\none\ntwo')
})

it('writes beside what an editor has put into a new note meanwhile, also in the desktop shell', async () => {
  const files = new Map<string, string>()
  const root = createVaultDirectoryHandle(
    {
      stat: async path => files.has(path) && { kind: 'file' },
      readFile: async path => (files.has(path) ? { text: files.get(path) } : { notFound: true }),
      writeFile: async (path, text) => Boolean(files.set(path, text)),
    },
    '',
    'vault',
  )
  // The change itself plays the editor. Called with null, it puts a file where none was found, so
  // the file that should be new has a size and nothing is written over it. The second attempt gets
  // 'editor' as the text.
  await changeNote({ access: root, settings: {} }, { date: '2026-03-04' }, text => {
    if (text === null) files.set('2026-03-04.md', 'editor')
    return `${text ?? ''}\nmine`
  })
  expect(files.get('2026-03-04.md')).toBe('editor\nmine')
})

it('finds a note by its name in the fewest folders, and makes a new one where new ones go', async () => {
  // 'c/Plan.md' lies one folder deep and 'a/b/Plan.md' two, so the bare name finds 'near'. The
  // last name is stored decomposed and asked for composed.
  const vault = memoryVault({ 'a/b/Plan.md': 'deep', 'c/Plan.md': 'near', ['Über.md'.normalize('NFD')]: 'x' })
  expect(await readNote(open(vault), { name: 'Plan' })).toMatchObject({ text: 'near' })
  expect(await readNote(open(vault), { name: 'a/b/Plan' })).toMatchObject({ text: 'deep' })
  expect(await readNote(open(vault), { name: 'Über'.normalize('NFC') })).toMatchObject({ text: 'x' })
  await changeNote(open(vault), { name: 'New' }, () => 'text')
  expect(vault.read('Tolvane/New.md')).toBe('text')
})

// Each row fails at another step: the path segment while the note is looked up, the colon when it
// is about to be made, the date before any lookup.
it.each([
  [{ name: '../secret' }, 'unsafe path segment'],
  [{ name: 'Q3: goals' }, 'cannot create note'],
  [{ date: '2026-3-4' }, 'invalid date'],
])('refuses %o, and makes nothing', async (place, message) => {
  const vault = memoryVault()
  await expect(changeNote(open(vault), place, () => 'x')).rejects.toThrow(message)
  expect(vault.notes.size).toBe(0)
})

it('mixes the texts of no two days', async () => {
  const vault = memoryVault({ 'YYYY-03-DD.md': 'of another day' })
  // The file name above shows what this pattern yields: just the month is filled in, so each day
  // of March shares 'YYYY-03-DD.md'. Reading must fail as well, or another day's text would pass
  // for this one's.
  const open = { access: vault.root, settings: { dailyNotePattern: 'YYYY-MM-DD' } }
  await expect(readNote(open, { date: '2026-03-04' })).rejects.toThrow('several days')
  await expect(changeNote(open, { date: '2026-03-04' }, () => 'x')).rejects.toThrow('several days')
  expect(vault.read('YYYY-03-DD.md')).toBe('of another day')
})

it('makes no folder to read', async () => {
  // There is no 'Daily' folder, so the read answers null without making one. The note in the
  // hidden folder is neither listed nor reported.
  const vault = memoryVault({ 'x?.md': '', '.trash/y?.md': '' })
  expect(await readNote(open(vault), { date: '2026-03-04' })).toBeNull()
  expect(await listVaultNotes(vault.root)).toMatchObject({ names: ['x?'], unportable: [{ path: 'x?.md' }] })
})
