// @vitest-environment node
import { spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { TFile } from 'obsidian'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { notesApp } from '../server/sync/devices'
import { startSyncServer } from '../server/sync/syncServer'
import { toBase64 } from '../src/lib/base64'
import { addDays, toDateKey } from '../src/lib/civilDate'
import { importRootKey, randomBytes } from '../src/lib/sealing'
import { createVaultClient } from '../src/syncServer/client/vaultClient'
import { deriveBridgeKey, exportBridgeKey } from '../src/vaultText/rows/bridgeKey'
import {
  bridgeApp,
  bridgeRowIds,
  type CopyStatus,
  type Observation,
  observationRowId,
  observationSubject,
  openBridgeRow,
  readPlainBridgeRow,
  sealBridgeRow,
} from '../src/vaultText/rows/bridgeRows'
import { parseBridgeHeartbeat } from '../src/vaultText/rows/heartbeat'
import { generatePairingCode, sealPairingOffer } from '../src/vaultText/rows/pairingOffer'
import { type Device, openApplication } from './standIn/application'
import { createClock } from './standIn/clock'

// The built plugin in the stand-in, and the real sync server. What the planner would do, the test does.

const speed = 20
// Else a midnight of the plugin's fast clock could come during a test.
const toNoon = new Date().setHours(12, 0, 0, 0) - Date.now()
/**
 * At twenty times real speed, the twelve hours from noon to midnight take 36 real minutes, far
 * longer than a test.
 */
const clock = createClock({ speed, ahead: toNoon })

let built: string
let root: string
let server: Awaited<ReturnType<typeof startSyncServer>>
let account: string
let planner: Awaited<ReturnType<typeof openPlanner>>
/**
 * Applications still running. Whatever is in here gets closed after the test.
 */
const opened: Awaited<ReturnType<typeof openApplication>>[] = []

beforeAll(() => {
  built = mkdtempSync(join(tmpdir(), 'plugin-'))
  mkdirSync(join(built, '.obsidian'))
  // Built once for all tests; open then copies the result into each vault.
  const { status, stderr } = spawnSync(process.execPath, ['scripts/vaultPlugin.mjs', built], { encoding: 'utf8' })
  // The error output serves as the message, so a failed build shows its reason.
  expect(status, stderr).toBe(0)
  // Vitest runs a function returned from here once all tests are done.
  return () => rmSync(built, { recursive: true })
})

beforeEach(async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  root = mkdtempSync(join(tmpdir(), 'vault-'))
  // Port 0 lets the system pick a free one, which is read back from the server afterwards.
  server = await startSyncServer({ folder: join(root, 'server'), port: 0 })
  account = server.devices.addAccount()
  planner = await openPlanner()
})
afterEach(async () => {
  // Applications close before the server and the folder go, so no plugin is left working on files
  // that vanish. The splice empties the list for the next test while handing out its entries.
  for (const application of opened.splice(0)) await application.close()
  await server.close()
  rmSync(root, { recursive: true })
})

const path = (vault: string, note: string) => join(root, vault, note)
const read = (note: string, vault = 'notes') => readFileSync(path(vault, note), 'utf8')
/**
 * Writes past the notes app, as another program would, so the plugin learns of it from the app's
 * look at the folder and not from a call.
 */
function put(note: string, text: string, vault = 'notes') {
  mkdirSync(dirname(path(vault, note)), { recursive: true })
  writeFileSync(path(vault, note), text)
}

/**
 * Copying the build over an existing vault leaves its notes in place, so the same name can be
 * opened again. `ahead` comes on top of the shift to noon: a test that wants to start from a
 * reading of `clock` has to take `toNoon` off first.
 */
async function open(vault = 'notes', device?: Device, ahead = 0, pace = speed) {
  cpSync(built, join(root, vault), { recursive: true })
  const application = await openApplication(
    join(root, vault),
    device,
    createClock({ speed: pace, ahead: ahead + toNoon }),
  )
  opened.push(application)
  return application
}
async function close(application: (typeof opened)[number]) {
  // Taken off the list here, so that afterEach doesn't close it a second time.
  opened.splice(opened.indexOf(application), 1)
  await application.close()
}

/**
 * Plays the planner's side: it owns the root key, seals rows for the vault and opens what the
 * vault tells. The salt and the key derived from it are shared by all the functions returned. A
 * call of offer replaces both, so rows sealed later use the new key, and rows sealed under the old
 * one no longer open here.
 */
async function openPlanner() {
  const rootKey = await importRootKey(randomBytes(32))
  const vaultUrl = `http://127.0.0.1:${server.port}`
  const client = createVaultClient({ vaultUrl, vaultToken: server.devices.add('phone', account), brake: false })
  // The vault gets its own token on the same account. The name matters: the last test finds the
  // token by it to withdraw it.
  const vaultToken = server.devices.add('Vault', account, notesApp)
  let salt = randomBytes(16)
  let key = await deriveBridgeKey(rootKey, salt)
  // The salt doubles as the name of the pairing, so a new salt means a new generation.
  const generation = () => toBase64(salt)
  // Asks from 0, so the result is the whole present state and not just what is new.
  const list = async () => (await client.list(bridgeApp, { accountId: account, since: 0 })).rows
  const send = (entityId: string, envelope: string) =>
    client.batch(bridgeApp, { accountId: account, rows: [{ entityId, envelope, createdAt: clock.now() }] })

  return {
    client,
    list,
    send,
    async offer(code = generatePairingCode(), vault = 'notes', address = vaultUrl) {
      // Has to be read before the next two lines replace salt and key. It lets a vault that pairs
      // again open edits that were sealed earlier and still wait.
      const former = { generation: generation(), subkeyB64: await exportBridgeKey(key) }
      salt = randomBytes(16)
      key = await deriveBridgeKey(rootKey, salt)
      const payload = {
        v: 1 as const,
        vaultUrl: address,
        accountId: account,
        deviceToken: vaultToken,
        subkeyB64: await exportBridgeKey(key),
        pairingSalt: generation(),
        generation: generation(),
        createdAt: new Date(clock.now()).toISOString(),
        userSyncId: null,
        former,
      }
      // The offer reaches the plugin as a file in the vault, sealed with the code, and not through
      // the sync server.
      put('.tolvane/pairing', await sealPairingOffer(payload, code), vault)
      return code
    },
    // Sealed with the key of the moment, so pairedVault calls it after the offer. Until this row
    // arrives, a freshly paired vault reports 'no-config' in its heartbeat, and 'armed'
    // afterwards.
    configure: async (dailyNotesPath = 'Daily') =>
      send(
        bridgeRowIds.config,
        await sealBridgeRow(
          key,
          {
            v: 1,
            kind: 'config',
            dailyNotesPath,
            dailyNotePattern: 'yyyy-MM-dd',
            taskHeading: '## Tasks',
            blockIdWrites: true,
          },
          generation(),
        ),
      ),
    /** Answers the row in which the edit travels. */
    async intend(type: string, fields: object, intentId: string = crypto.randomUUID()) {
      // The given fields come last and so could replace the ones set here.
      const record = {
        v: 1,
        kind: 'intent',
        type,
        intentId,
        createdAt: new Date(clock.now()).toISOString(),
        ...fields,
      }
      const envelope = await sealBridgeRow(key, record, generation())
      await send(bridgeRowIds.intent + intentId, envelope)
      // With both parts a test can send the very same row again, or put its envelope under another
      // id.
      return { id: bridgeRowIds.intent + intentId, envelope }
    },
    /** The latest of each note, by what it is about. */
    async observations() {
      const found: Record<string, Observation> = {}
      for (const { entityId, envelope } of await list()) {
        if (!entityId.startsWith(bridgeRowIds.observation)) continue
        const record = (await openBridgeRow(key, envelope)) as Observation | null
        // A row that the present key doesn't open is left out. After a new offer the result is
        // therefore empty until the vault tells anew.
        if (!record) continue
        const subject = observationSubject(record)
        // The row id has to follow from key and subject, so that telling of the same note again
        // replaces its row instead of adding one.
        expect(entityId).toBe(await observationRowId(key, subject))
        found[subject] = record
      }
      return found
    },
    // Deleted rows still appear in the list and must be filtered out. Zero means that the vault
    // has taken all edits for done.
    waiting: async () =>
      (await list()).filter(({ entityId, deleted }) => entityId.startsWith(bridgeRowIds.intent) && !deleted).length,
    // Reading these takes no key, so copies that are still on an old pairing can be seen as well.
    copies: async () =>
      (await list()).flatMap(({ entityId, envelope }) =>
        entityId.startsWith(bridgeRowIds.copy) ? [readPlainBridgeRow(envelope) as unknown as CopyStatus] : [],
      ),
  }
}

/**
 * Goes through the dialog as a person would. The answer is null when the dialog has closed, which
 * means success, and otherwise the text it shows, with the reason in it.
 */
async function enter(application: (typeof opened)[number], code: string) {
  application.run('Enter pairing code')
  const dialog = application.dialog()?.contentEl as HTMLElement
  const input = dialog.querySelector('input') as HTMLInputElement
  input.value = code
  // The event class is taken from the window the input belongs to, since Node's own one knows
  // nothing of that document.
  input.dispatchEvent(new (input.ownerDocument.defaultView as unknown as typeof globalThis).Event('input'))
  // Both the first prompt and the progress text count as not answered yet; anything else in the
  // dialog is a result.
  const isAnswered = () => !application.dialog() || !/Pairing …|Your planner shows/.test(dialog.textContent ?? '')
  dialog.querySelector('button')?.click()
  await expect.poll(isAnswered).toBe(true)
  return application.dialog() ? dialog.textContent : null
}

/**
 * Takes the arguments of open. The first, the vault's name, also tells offer where to put its
 * file; when it is missing, both fall back to 'notes'. The undefined code makes offer generate
 * one.
 */
async function pairedVault(...given: Parameters<typeof open>) {
  const application = await open(...given)
  expect(await enter(application, await planner.offer(undefined, given[0]))).toBeNull()
  await planner.configure()
  return application
}

/**
 * The real date also holds for the fast clocks, because they are set to noon of this same day.
 */
const today = toDateKey(new Date())
const daily = `Daily/${today}.md`
/**
 * Undefined while nothing has been told of the note, null once it is told as deleted. Tests rely
 * on the difference.
 */
const contentOf = async (subject: string) => (await planner.observations())[subject]?.content
/**
 * One number for each copy of the vault, so [5] means a single copy that holds back five edits.
 */
const heldBy = async () => (await planner.copies()).map(({ held }) => held)

/**
 * The id goes in bare; in the note it appears with a prefix, as "^tl-aaaaaaaa".
 */
const taskOf = (title: string, blockId: string) => ({ title, date: today, isAllDay: true, blockId })
const append = (title: string, blockId: string) =>
  planner.intend('task_append', { date: today, task: taskOf(title, blockId), heading: '## Tasks' })
/**
 * Carries both title and id. A line whose title has changed meanwhile is still found by the id.
 */
const tick = (title: string, blockId: string) =>
  planner.intend('task_state', { date: today, obsidianRawTitle: title, completed: true, blockId })

it('pairs with the right code only, and within ten minutes', async () => {
  const application = await open()
  expect(await enter(application, 'aaaa-aaaa-aaaaa')).toContain('no pairing offer')
  const code = await planner.offer()
  const offer = read('.tolvane/pairing')
  // A wrong code must leave the offer as it was, or the right one couldn't be entered afterwards.
  expect(await enter(application, 'aaaa-aaaa-aaaaa')).toContain('opens no offer')
  expect(read('.tolvane/pairing')).toBe(offer)
  // Up to here nothing may have reached the server: a failed attempt leaves no row behind.
  expect(await planner.list()).toEqual([])

  // Letter case in the code makes no difference. Once used, the offer's file is emptied.
  expect(await enter(application, code.toUpperCase())).toBeNull()
  expect(read('.tolvane/pairing')).toBe('{}')
  await expect
    .poll(() => parseBridgeHeartbeat(read('.tolvane/heartbeat')))
    .toMatchObject({ paired: true, stamping: 'no-config' })
  await planner.configure()
  await expect.poll(() => parseBridgeHeartbeat(read('.tolvane/heartbeat'))).toMatchObject({ stamping: 'armed' })
  expect(await planner.copies()).toMatchObject([{ name: 'Linux', stale: false, held: 0 }])
})

it('writes edits into the notes, tells of them, and only then takes them for done', async () => {
  await pairedVault()
  await append('Call the plumber', 'aaaaaaaa')
  await expect
    .poll(() => existsSync(path('notes', daily)) && read(daily))
    .toContain('- [ ] Call the plumber ^tl-aaaaaaaa')
  // Waiting for the line first makes sure that this edit meets a task that exists.
  await tick('Call the plumber', 'aaaaaaaa')
  await expect.poll(() => read(daily)).toContain('- [x] Call the plumber')
  await expect.poll(planner.waiting).toBe(0)
  // Read once, without polling, because the order is what counts: the new text has to be told
  // before the edit's row disappears. Otherwise there would be a moment in which the planner has
  // neither.
  expect(await contentOf(daily)).toBe(read(daily))

  // Somebody takes the line out before the row is gone: it doesn't come back.
  await append('Buy milk', 'bbbbbbbb')
  await expect.poll(() => read(daily)).toContain('Buy milk')
  // The pattern takes the line break along, so no blank line stays behind that would differ from
  // what is told.
  const without = read(daily).replace(/.*Buy milk.*\n/, '')
  put(daily, without)
  await expect.poll(planner.waiting).toBe(0)
  await expect.poll(() => contentOf(daily)).toBe(without)
  // Looks again after all has settled, since an append applied twice would show up only now.
  expect(read(daily)).toBe(without)

  // Read as latin1, each byte of the database becomes one character, so plain text can be searched
  // for in a binary file.
  const stored = readFileSync(join(root, 'server/sync.sqlite'), 'latin1')
  // Twelve Base64 characters stand for nine whole bytes, for example "Daily/202", so the slice
  // doesn't depend on the rest of the path.
  for (const secret of ['plumber', 'Daily', today, Buffer.from(daily).toString('base64').slice(0, 12)])
    expect(stored).not.toContain(secret)
})

it('tells what is written into a note, with a reference at each new task', async () => {
  put('Daily/2026-01-01.md', '- [ ] Long ago')
  await pairedVault()
  put(daily, '- [ ] Water the garden\n- [x] Done\n')
  // The open task gets a reference and the finished one stays as typed. The pattern is anchored at
  // both ends, so an extra line would fail it.
  await expect.poll(() => contentOf(daily)).toMatch(/^- \[ \] Water the garden \^tl-[0-9a-z]{8}\n- \[x\] Done\n$/)
  // What is told already has the reference in it, so note and planner hold the same text.
  expect(read(daily)).toBe(await contentOf(daily))
  // A removed note doesn't vanish from the rows: its observation stays, marked as deleted and
  // without content.
  rmSync(path('notes', daily))
  await expect.poll(async () => (await planner.observations())[daily]).toMatchObject({ deleted: true, content: null })
})

it('reads only what has changed while the notes app was closed', async () => {
  // The same device goes to both openings, so the second one can build on what the first
  // remembered.
  const device: Device = new Map()
  // Twenty notes, from yesterday back to twenty days ago. Today has none, which is why exactly
  // twenty observations are awaited.
  for (let day = 1; day <= 20; day++) put(`Daily/${addDays(today, -day)}.md`, `Day ${day}`)
  const application = await pairedVault('notes', device)
  await expect.poll(async () => Object.keys(await planner.observations())).toHaveLength(20)
  await close(application)

  const yesterday = `Daily/${addDays(today, -1)}.md`
  // While the app is closed one note is rewritten and another removed, and eighteen stay
  // untouched.
  put(yesterday, 'Written elsewhere')
  rmSync(path('notes', `Daily/${addDays(today, -2)}.md`))
  const { app } = await open('notes', device)
  const reads = vi.spyOn(app.vault, 'read')
  await expect.poll(() => contentOf(yesterday)).toBe('Written elsewhere')
  await expect.poll(() => contentOf(`Daily/${addDays(today, -2)}.md`)).toBeNull()
  // The eighteen unchanged notes must not be read again, and the removed one is told as gone
  // without reading.
  expect(new Set(reads.mock.calls.map(([file]) => file.path))).toEqual(new Set([yesterday]))
})

it('leaves the line alone in which somebody is writing', async () => {
  put(daily, '- [ ] First ^tl-aaaaaaaa\n- [ ] Second ^tl-bbbbbbbb\n')
  const application = await pairedVault()
  const editor = application.edit(daily)
  const typed = '- [ ] First thing ^tl-aaaaaaaa\n- [ ] Second ^tl-bbbbbbbb\n'
  // The typing is not saved yet, so the file keeps its old first line for now.
  editor.type(typed, 0)
  await tick('First', 'aaaaaaaa')
  // Waits until the plugin has stored the incoming rows. Without this, the next check would pass
  // simply because the edit hadn't arrived.
  await expect.poll(() => application.app.loadLocalStorage('tolvane-bridge').rows.length).toBeGreaterThan(3)
  expect(read(daily)).toContain('- [ ] First ^')
  editor.save()
  // Something that must not happen can't be polled for, so a fixed time passes. At the clock's
  // pace, 600 milliseconds are twelve seconds for the plugin.
  await new Promise(resolve => setTimeout(resolve, 600))
  expect(read(daily)).toBe(typed)
  // Leaving the line sets the tick free. It lands on the title as typed, found by its block id,
  // though the edit still says "First".
  editor.leave()
  await expect.poll(() => read(daily)).toContain('- [x] First thing ^tl-aaaaaaaa')
})

it('still opens what was sealed before a new pairing', async () => {
  const application = await pairedVault()
  await close(application)
  // Sealed with the first key while no application runs, so it is still waiting when the next
  // offer changes the key.
  await append('Queued long ago', 'aaaaaaaa')
  const again = await open('notes')
  // This offer carries the former key along, and the edit can be opened only with that.
  expect(await enter(again, await planner.offer())).toBeNull()
  await expect.poll(() => existsSync(path('notes', daily)) && read(daily)).toContain('Queued long ago')
  await expect.poll(planner.waiting).toBe(0)
})

it('holds back what can’t be written, and touches nothing outside the notes', async () => {
  put('.obsidian/app.md', 'settings')
  // Ends up beside the vault, in the test's own folder, and is removed with it.
  put('../outside.md', 'private')
  await pairedVault()
  // The first of five edits that have to be held: a path that leaves the vault, two that lead into
  // the settings folder, a name with a question mark, and a row under an id that isn't its own.
  await planner.intend('project_note_description', { path: '../outside.md', targetId: 'g', content: 'Words' })
  await planner.intend('project_note_description', { path: '.obsidian/app.md', targetId: 'g', content: 'Words' })
  await planner.intend('wiki_note_write', { noteName: '.obsidian/plugins/evil', content: 'Words' })
  await planner.intend('wiki_note_write', { noteName: 'What?', content: 'Words' })
  // The id is given, so the row can be deleted by name. Its envelope then goes out under another
  // id and no longer agrees with the intent id sealed inside it.
  const { envelope } = await planner.intend('wiki_note_write', { noteName: 'Garden', content: 'Words' }, 'moved')
  await planner.client.deleteRow(bridgeApp, 'int:moved', account)
  await planner.send('int:other', envelope)
  // Held edits are counted and stay visible to the planner instead of being dropped silently.
  await expect.poll(heldBy).toEqual([5])
  expect([read('.obsidian/app.md'), read('../outside.md')]).toEqual(['settings', 'private'])
  expect(existsSync(path('notes', '.obsidian/plugins/evil.md'))).toBe(false)

  // An edit that can be written still gets through while the five others are held.
  await planner.intend('wiki_note_write', { noteName: 'House', newNotesFolder: 'Tolvane', content: 'Paint it' })
  await expect
    .poll(() => existsSync(path('notes', 'Tolvane/House.md')) && read('Tolvane/House.md'))
    .toContain('Paint it')
})

it('tells of the notes of projects and of folders that are wanted, for as long as they are', async () => {
  // None of these lies in the folder for daily notes. 'Other' is neither linked nor in a wanted
  // folder, so it must not appear in any list below.
  for (const note of ['Garden', 'Lists/Home', 'Other']) put(`${note}.md`, `- [ ] Task of ${note}\n`)
  await pairedVault()
  const data = '.obsidian/plugins/tolvane-bridge/data.json'
  // Merges into the settings that are there, because the same file also holds the pairing, which
  // has to survive.
  const wish = (changes: object) => put(data, JSON.stringify({ ...JSON.parse(read(data)), ...changes }))
  wish({ folders: ['Lists'], completionWindowDays: 14 })
  await planner.intend('project_note_link', { path: 'Garden.md', targetId: 'garden' })
  const scoped = async () => {
    // Observations about links are left out here; the list is meant to show the notes alone.
    const told = Object.values(await planner.observations()).filter(({ link }) => !link)
    // A withdrawn note gets "no " in front, so one sorted list shows both what is told and what
    // has been taken back.
    return told.map(({ path, withdrawn }) => (withdrawn ? `no ${path}` : path)).sort()
  }
  await expect.poll(scoped).toEqual(['Garden.md', 'Lists/Home.md'])
  const pairing = (await planner.list()).find(({ entityId }) => entityId === bridgeRowIds.pairing)
  // The comparison is exact: this row, which is readable without a key, may give the number of
  // days but not the names of the folders.
  expect(readPlainBridgeRow(pairing?.envelope ?? '')?.scope).toEqual({ completionWindowDays: 14 })

  // Its tasks stay the planner's without the project.
  await expect.poll(() => read('Garden.md')).toMatch(/\^tl-\w{8}/)
  // Comes only after the task has its reference. That makes the plugin mark the note itself, and
  // the note goes on being told without its project.
  await planner.intend('project_note_unlink', { path: 'Garden.md', targetId: 'garden' })
  await expect.poll(() => read('Garden.md')).toContain('tolvane: tasks')
  wish({ folders: [] })
  // The folder's note is withdrawn when the folder is no longer wanted, while the marked one
  // stays.
  await expect.poll(scoped).toEqual(['Garden.md', 'no Lists/Home.md'])
})

it('makes the note of a goal, and follows it to its end', async () => {
  const { app } = await pairedVault()
  // Each call makes a new edit with an id of its own but for the same target, so the second can't
  // be recognised by its id.
  const create = () =>
    planner.intend('project_note_create', {
      kind: 'goal',
      targetId: 'goal-1',
      title: 'Learn: Greek',
      description: 'For Crete',
    })
  await create()
  // The link is told under the goal's id and not under a path, so the same subject can be followed
  // through renaming, unlinking and deletion.
  const link = async () => (await planner.observations())['link:goal-1']
  // The colon of the title turns into a dash in the file name, while the heading inside the note
  // keeps it.
  await expect.poll(link).toMatchObject({ path: 'Goals/Learn- Greek.md', link: true, targetId: 'goal-1' })
  expect(read('Goals/Learn- Greek.md')).toMatch(/tolvane: "goal-1"[\s\S]*# Learn: Greek\nFor Crete\n$/)
  await create()
  await expect.poll(planner.waiting).toBe(0)
  // The second request found the note that was already there and made no other.
  expect(app.vault.getMarkdownFiles()).toHaveLength(1)

  const file = app.vault.getMarkdownFiles()[0] as TFile
  // Renamed through the app, which keeps the file object and reports the former path. From outside
  // it would look like a deletion and a new note.
  await app.vault.rename(file, 'Greek.md')
  await expect.poll(link).toMatchObject({ path: 'Greek.md', previousPath: 'Goals/Learn- Greek.md' })
  await planner.intend('project_note_unlink', { path: 'Greek.md', targetId: 'goal-1' })
  await expect.poll(link).toMatchObject({ unlinked: true })
  await planner.intend('project_note_link', { path: 'Greek.md', targetId: 'goal-1' })
  // Linking again has to bring the content along, not just the path.
  await expect.poll(async () => (await link())?.content).toContain('For Crete')
  // The file object has followed the renaming, so this removes 'Greek.md'.
  await app.vault.delete(file)
  await expect.poll(link).toMatchObject({ deleted: true, path: 'Greek.md' })
})

it('applies an edit in one copy of the vault, and lets the next one follow', async () => {
  put(daily, 'Old\n')
  const first = await pairedVault()
  // The row that says which copy applies edits. Its text changes as the role passes on.
  const lease = async () => (await planner.list()).find(({ entityId }) => entityId === bridgeRowIds.applier)?.envelope
  await expect.poll(lease).toBeTruthy()
  // Copied together with the settings, so the second vault is paired without a code. Its fresh
  // device makes it a copy of its own.
  cpSync(join(root, 'notes'), join(root, 'copy'), { recursive: true })
  // Its clock is slow.
  const second = await open('copy', new Map(), -5 * 60_000)
  await expect.poll(planner.copies).toHaveLength(2)
  await append('Once', 'aaaaaaaa')
  await expect.poll(() => read(daily)).toContain('Once')
  await expect.poll(planner.waiting).toBe(0)
  // Only the first copy may write the line. Carrying files between copies is the job of something
  // else, played by cpSync below.
  expect(read(daily, 'copy')).toBe('Old\n')
  // Its notes are behind, and it knows.
  expect(await contentOf(daily)).toContain('Once')

  // With the first copy gone, the role has to pass to the second, although its clock is five
  // minutes behind.
  await close(first)
  await append('Twice', 'bbbbbbbb')
  const holder = async () => readPlainBridgeRow((await lease()) ?? '')?.deviceId
  await expect.poll(holder).toBe(second.app.loadLocalStorage('tolvane-bridge').deviceId)
  // A fixed wait again, about ten seconds for the plugin, to give a premature write the time to
  // show.
  await new Promise(resolve => setTimeout(resolve, 500))
  // It waits for the note to arrive.
  expect(read(daily, 'copy')).toBe('Old\n')
  // Now the note with 'Once' arrives. 'Twice' has to be added to this text, so the two lines end
  // up together.
  cpSync(path('notes', daily), path('copy', daily))
  await expect.poll(() => read(daily, 'copy')).toContain('Twice')
  expect(read(daily, 'copy')).toContain('Once')
  await expect.poll(() => contentOf(daily)).toBe(read(daily, 'copy'))
})

it('stands aside with an old pairing, until the new one reaches it', async () => {
  const first = await pairedVault()
  await expect.poll(planner.copies).toHaveLength(1)
  cpSync(join(root, 'notes'), join(root, 'copy'), { recursive: true })
  // Without the copied file, a heartbeat found there later must come from the second application.
  rmSync(path('copy', '.tolvane/heartbeat'))
  await open('copy')
  expect(await enter(first, await planner.offer())).toBeNull()
  const stale = async () => (await planner.copies()).map(copy => copy.stale).sort()
  // Sorted, because the order of the rows says nothing about which copy is which.
  await expect.poll(stale).toEqual([false, true])
  await expect
    .poll(() => parseBridgeHeartbeat(read('.tolvane/heartbeat', 'copy')))
    .toMatchObject({ pairingStale: true })
  // Written while the copy is on the old pairing, so it must not be told yet.
  put(daily, 'From an old copy', 'copy')

  const settings = '.obsidian/plugins/tolvane-bridge/data.json'
  await expect.poll(planner.observations).toEqual({})
  // Carries the new pairing over without a code, as a service that syncs the settings folder
  // would.
  cpSync(path('notes', settings), path('copy', settings))
  await expect.poll(stale).toEqual([false, false])
  // What was written in the meantime isn't lost: the copy tells it as soon as it has the new key.
  await expect.poll(() => contentOf(daily)).toContain('From an old copy')
})

it('ends an old pairing in its copy alone, also when the settings travel', async () => {
  const first = await pairedVault()
  const settings = '.obsidian/plugins/tolvane-bridge/data.json'
  cpSync(join(root, 'notes'), join(root, 'copy'), { recursive: true })
  rmSync(path('copy', '.tolvane/heartbeat'))
  const second = await open('copy')
  await expect.poll(planner.copies).toHaveLength(2)
  expect(await enter(first, await planner.offer())).toBeNull()
  await planner.configure()
  // Reads the state of one copy from its own file, as both vaults have different ones from here
  // on.
  const beat = (vault: string) => parseBridgeHeartbeat(read('.tolvane/heartbeat', vault))
  await expect.poll(() => beat('copy')).toMatchObject({ pairingStale: true })

  // Unpairs in the copy whose pairing is old. The new pairing of the first vault must not be
  // touched by this.
  second.settings().querySelector('button')?.click()
  await expect.poll(() => beat('copy')).toMatchObject({ paired: false })
  expect(second.settings().textContent).toContain('Enter pairing code')
  // Rows that read as nothing are dropped, and the first copy is the one left.
  expect((await planner.copies()).filter(Boolean)).toHaveLength(1)
  // Whatever carries the settings about takes the later ones.
  cpSync(path('copy', settings), path('notes', settings))
  // The settings just copied come from the vault that ended its pairing. The first one has to put
  // its own pairing back into them.
  await expect.poll(() => read(settings)).toContain('"generation"')
  await append('Water', 'aaaaaaaa')
  await expect.poll(() => read(daily)).toContain('- [ ] Water')
  // Shows that the first vault not only keeps the settings but goes on working with them.
  expect(beat('notes')).toMatchObject({ paired: true, pairingStale: false })

  // The present one ends everywhere.
  cpSync(path('notes', settings), path('copy', settings))
  await expect.poll(() => beat('copy')).toMatchObject({ paired: true })
  // This time the pairing that is ended is the present one. When these settings reach the copy, it
  // has to give up as well and not restore anything.
  first.settings().querySelector('button')?.click()
  await expect.poll(() => beat('notes')).toMatchObject({ paired: false })
  cpSync(path('notes', settings), path('copy', settings))
  await expect.poll(() => second.settings().textContent).toContain('Enter pairing code')
})

it('brings each line over once on a line that is cut again and again', async () => {
  // Every third answer is lost on its way, after the server has done what was asked.
  let count = 0
  // Stands between the plugin and the sync server and passes requests on. The planner talks to the
  // server directly, so what it sees isn't affected by the cuts.
  const cut = createServer(async (request, response) => {
    const chunks: Buffer[] = []
    for await (const chunk of request) chunks.push(chunk)
    const { method, url, headers } = request
    // Refuses the stream of events without counting it, so the plugin has to find new rows by
    // asking.
    if (url?.startsWith('/events')) return response.writeHead(404).end('{}')
    const body = chunks.length > 0 ? Buffer.concat(chunks) : undefined
    const answer = await fetch(`http://127.0.0.1:${server.port}${url}`, {
      method,
      headers: { Authorization: headers.authorization ?? '', 'Content-Type': 'application/json' },
      body,
    })
    const text = await answer.text()
    // Hits the third, sixth and ninth answer and so on. The server has already acted by then, but
    // the plugin can't know that and has to ask again without doing anything twice.
    if (count++ % 3 === 2) return response.destroy()
    response.writeHead(answer.status).end(text)
  }).listen(0, '127.0.0.1')
  // The port chosen by the system is known only from here on, and the offer needs it.
  await once(cut, 'listening')
  put(daily, '# Day\n')
  const application = await open()
  const code = await planner.offer(undefined, 'notes', `http://127.0.0.1:${(cut.address() as AddressInfo).port}`)
  // A cut may hit the pairing as well. The dialog then gives a reason, is closed, and the same
  // code is tried again until enter answers null.
  while (await enter(application, code)) application.dialog()?.close()
  await planner.configure()

  const titles = ['one', 'two', 'three', 'four', 'five', 'six']
  for (const [index, title] of titles.entries()) {
    await append(title, `aaaaaaa${index}`)
    // Spreads the edits out, about three plugin seconds apart, so some arrive while earlier ones
    // are still being repeated.
    await new Promise(resolve => setTimeout(resolve, 150))
    // Reads and writes in one go, so the typed line is added to whatever the plugin has written by
    // then.
    put(daily, `${read(daily)}typed ${title}\n`)
  }
  await expect.poll(planner.waiting).toBe(0)
  await expect.poll(() => contentOf(daily)).toBe(read(daily))
  for (const title of titles) {
    // The space after the title stands before the block id. Exactly one match means that the line
    // was neither lost nor added twice.
    expect(read(daily).match(new RegExp(`- \\[ \\] ${title} `, 'g'))).toHaveLength(1)
    // The lines typed in between have to survive the plugin's own writes too.
    expect(read(daily).match(new RegExp(`typed ${title}\\n`, 'g'))).toHaveLength(1)
  }
  await close(application)
  cut.close()
})

it('tells a server with older data anew what the notes hold, and takes no edit twice', async () => {
  const [folder, copy] = [join(root, 'server'), join(root, 'server-copy')]
  // The change is made while the server is down, so its files are at rest when they are copied or
  // replaced. The same port keeps the address in the pairing valid, and assigning `server` lets
  // afterEach close the right one.
  async function restart(change: () => void) {
    const { port } = server
    await server.close()
    change()
    server = await startSyncServer({ folder, port })
    // A list that arrives proves that the planner has reached the new server.
    await expect.poll(planner.list).toBeTruthy()
  }
  put(daily, 'Old\n')
  await pairedVault()
  await expect.poll(() => contentOf(daily)).toBe('Old\n')
  // Keeps the state in which the server knows nothing but 'Old'.
  await restart(() => cpSync(folder, copy, { recursive: true }))
  // Id and envelope are kept, to send the identical row once more later.
  const { id, envelope } = await append('Once', 'aaaaaaaa')
  await expect.poll(() => read(daily)).toContain('Once')
  await expect.poll(planner.waiting).toBe(0)
  // Takes the added task out again, so a second append would be noticed at the end.
  put(daily, 'New\n')
  await expect.poll(() => contentOf(daily)).toBe('New\n')

  // Puts the server back to the earlier state: it has forgotten both the edit and the newer text.
  await restart(() => {
    rmSync(folder, { recursive: true })
    cpSync(copy, folder, { recursive: true })
  })
  expect(await contentOf(daily)).toBe('Old\n')
  // No mark tells the planner that the vault had it.
  await planner.send(id, envelope)
  await expect.poll(() => contentOf(daily)).toBe('New\n')
  await expect.poll(planner.waiting).toBe(0)
  // The repeated edit is taken for done without being written, since the vault itself remembers
  // having applied it.
  expect(read(daily)).toBe('New\n')
})

it('shows the day, and tells of what is ticked there', async () => {
  put(daily, '- [ ] 09:00 Water the garden ^tl-aaaaaaaa\n')
  const application = await pairedVault()
  await expect.poll(() => contentOf(daily)).toBeTruthy()
  await application.run('Show today')
  const pane = application.pane('tolvane-today')
  await expect.poll(() => pane.textContent).toContain('09:00 Water the garden')
  // Deleted rows are left out, so the number falls again when a tick is taken back.
  const actions = async () =>
    (await planner.list()).filter(({ entityId, deleted }) => entityId.startsWith(bridgeRowIds.action) && !deleted)
      .length
  pane.querySelector('input')?.click()
  // The whole text is compared: the box may change, the time and the reference may not.
  await expect.poll(() => read(daily)).toBe('- [x] 09:00 Water the garden ^tl-aaaaaaaa\n')
  await expect.poll(actions).toBe(1)
  // Waits until the pane shows the tick, because the next click is meant to take it back.
  await expect.poll(() => pane.querySelector('input')?.checked).toBe(true)
  pane.querySelector('input')?.click()
  // Opening the task again withdraws the action instead of adding a second one.
  await expect.poll(actions).toBe(0)
  expect(read(daily)).toContain('- [ ] 09:00 Water')
})

it('opens the box again when a tick can not be written, and says why', async () => {
  put(daily, '- [ ] Water the garden ^tl-aaaaaaaa\n')
  const application = await pairedVault()
  await application.run('Show today')
  const pane = application.pane('tolvane-today')
  await expect.poll(() => pane.querySelector('input')).toBeTruthy()
  // As latin1, the ü becomes the single byte FC, which can't occur in valid UTF-8. Reading the
  // note leniently and writing it back would damage that word, so the tick has to be refused.
  writeFileSync(path('notes', daily), '- [ ] Water the garden ^tl-aaaaaaaa\nM\xfcsli\n', 'latin1')
  pane.querySelector('input')?.click()
  await expect.poll(() => pane.querySelector('[role=alert]')?.textContent).toBe('The note is no valid UTF-8.')
  // The click alone would leave the box ticked. It has to match the note again and be ready for
  // another try.
  expect(pane.querySelector('input')).toMatchObject({ checked: false, disabled: false })
})

it('says what is wrong, and ends the pairing for the planner, too', async () => {
  const application = await pairedVault()
  // Searches anew at each call, so a settings page that has been redrawn in between does no harm.
  const button = (name: string) =>
    [...application.settings().querySelectorAll('button')].find(({ textContent }) => textContent === name)
  await expect.poll(() => application.settings().textContent).toContain('Paired since')
  const { port } = server
  await server.close()
  await expect.poll(() => application.settings().textContent).toContain('can’t be reached')
  // The server can't be told now, so the pairing has to stay. The page shows it again once the
  // server is back.
  button('Unpair')?.click()
  server = await startSyncServer({ folder: join(root, 'server'), port })
  await expect.poll(() => application.settings().textContent).toContain('Paired since')
  button('Unpair')?.click()
  await expect.poll(() => button('Enter pairing code')).toBeTruthy()
  // The planner learns of the end through this row, which remains on the server marked as deleted.
  expect(await planner.client.getRow(bridgeApp, bridgeRowIds.pairing, account)).toMatchObject({ deleted: true })
  await expect.poll(() => parseBridgeHeartbeat(read('.tolvane/heartbeat'))).toMatchObject({ paired: false })
})

it('tells the planner that it runs, also when it starts without the sync server', async () => {
  const device: Device = new Map()
  const beat = () => parseBridgeHeartbeat(read('.tolvane/heartbeat'))
  const application = await pairedVault('notes', device)
  await expect.poll(beat).toMatchObject({ stamping: 'armed' })
  await close(application)
  // The last state before closing, to be compared with what the next start writes.
  const last = beat()
  const { port } = server
  // Down before the next start, so the plugin can't fetch anything and has to go by what it
  // remembers.
  await server.close()
  // An hour later, in a plugin whose minutes are real ones.
  await open('notes', device, clock.now() - toNoon - Date.now() + 3_600_000, 1)
  await expect.poll(() => beat()?.tsMs).toBeGreaterThan(last?.tsMs ?? 0)
  // Apart from the time, all is as before: a missing server must not make a paired vault look
  // unpaired.
  expect(beat()).toEqual({ ...last, tsMs: beat()?.tsMs })
  // Started again so that afterEach has a running server to close.
  server = await startSyncServer({ folder: join(root, 'server'), port })
})

it('says so when its token was withdrawn', async () => {
  const application = await pairedVault()
  await expect.poll(planner.copies).toHaveLength(1)
  const { id = 0 } = server.devices.list().find(({ name }) => name === 'Vault') ?? {}
  // Ends the vault's token on the server while the plugin still believes itself paired.
  server.devices.remove(id)
  await expect.poll(() => application.settings().textContent).toContain('no longer accepts the token')
  application.settings().querySelector('button')?.click()
  // The server refuses the token, so it can't be told of the end. The notice says so, and the
  // pairing is given up in the vault all the same, unlike with a server that is merely out of
  // reach.
  await expect.poll(() => application.notices.join()).toContain('still waits for it')
  await expect.poll(() => application.settings().textContent).toContain('Enter pairing code')
})
