import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Folder } from '../platform/folders'
import { createFolderBackup, type FolderBackupView, type FolderParts } from './folderBackup'
import { readFolderLiveFile } from './folderFiles'
import { writeFolder } from './folderWrite'

const liveFile = 'tolvane-data.json'
const tasksKey = 'dar-adarave-tasks'
const day = 86_400_000

/** A folder in memory, with the operations that the platform's own have. */
function createFolder(files: Record<string, string> = {}) {
  const contents = new Map<string, string | Blob>(Object.entries(files))
  const faults = { reading: false, writing: false, removing: false }
  const missing = () => new DOMException('No such file', 'NotFoundError')
  const folder = {
    name: 'Backups',
    keys: async function* () {
      yield* contents.keys()
    },
    async removeEntry(name: string) {
      if (faults.removing) throw new DOMException('Another program has it open', 'NoModificationAllowedError')
      contents.delete(name)
    },
    async getFileHandle(name: string, { create = false } = {}) {
      if (!contents.has(name)) {
        if (!create) throw missing()
        contents.set(name, '')
      }
      return {
        async getFile() {
          if (faults.reading) throw new DOMException('The disk does not answer', 'NotReadableError')
          return new Blob([contents.get(name) ?? ''])
        },
        async createWritable() {
          let next: string | Blob = ''
          return {
            async write(content: string | Blob) {
              if (faults.writing) throw new DOMException('No room', 'QuotaExceededError')
              next = content
            },
            close: async () => void contents.set(name, next),
          }
        },
      }
    },
  }
  return {
    handle: folder as unknown as Folder,
    faults,
    names: () => [...contents.keys()].sort(),
    text: async (name = liveFile) => new Blob([contents.get(name) ?? '']).text(),
    titles: async (name = liveFile) =>
      JSON.parse(await new Blob([contents.get(name) ?? '']).text()).data.tasks.map(
        ({ title }: { title: string }) => title,
      ),
  }
}
type MemoryFolder = ReturnType<typeof createFolder>

const nextTurn = () => new Promise(resolve => setTimeout(resolve))
const planOf = (...titles: string[]) => JSON.stringify(titles.map(title => ({ id: title, title })))
const fullCopy = JSON.stringify({
  type: 'auto-backup',
  version: 1,
  timestamp: '2026-03-01T08:00:00.000Z',
  data: { tasks: [{ id: 'Old', title: 'Old' }] },
})

/** What a device keeps from one page to the next. */
function createDevice(folder: MemoryFolder, tasks = planOf('Call')) {
  const texts = new Map([[tasksKey, tasks]])
  let kept: Folder | undefined
  let now = new Date('2026-03-11T08:15:00')
  const device = {
    texts,
    writes: 0,
    access: 'granted' as PermissionState,
    /** What the user picks. */
    folder,
    pass: (ms: number) => {
      now = new Date(now.getTime() + ms)
    },
    open() {
      const view = {} as FolderBackupView
      let timer: (() => void) | null = null
      let writing: Promise<unknown> = Promise.resolve()
      const onNeedsReconnect = vi.fn()
      const parts: FolderParts = {
        store: {
          read: key => texts.get(key) ?? null,
          write: (key, text) => void texts.set(key, text),
          remove: key => void texts.delete(key),
        },
        kept: {
          read: async () => kept,
          write: async next => {
            kept = next
          },
          remove: async () => {
            kept = undefined
          },
        },
        pick: async () => device.folder.handle,
        queryPermission: async () => device.access,
        requestPermission: async () => {
          device.access = 'granted'
          return device.access
        },
        writeFolder(folder, wish) {
          device.writes++
          return writeFolder(
            folder,
            { texts: Object.fromEntries(texts), ledgerOwner: null, waitingDos: [], restoreMark: null, now },
            wish,
          )
        },
        readFolder: readFolderLiveFile,
        now: () => now,
        mayWrite: () => true,
        snapshotFrequency: () => 'daily',
        underLock(work) {
          const done = work()
          writing = done.catch(() => {})
          return done
        },
        runAfter(action) {
          timer = action
          return () => {
            timer = null
          }
        },
        show: change => Object.assign(view, change),
        onNeedsReconnect,
      }
      const backup = createFolderBackup(parts)
      return {
        ...backup,
        view,
        onNeedsReconnect,
        /** The user changes the plans, and 2.5 seconds pass. */
        async plan(...titles: string[]) {
          texts.set(tasksKey, planOf(...titles))
          backup.scheduleWrite()
          timer?.()
          await nextTurn()
          await writing
          await nextTurn()
        },
      }
    },
  }
  return device
}

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('keeps a copy in an empty folder, over a reload too', async () => {
  const folder = createFolder()
  const device = createDevice(folder)
  const first = device.open()
  expect(await first.connect()).toEqual({ ok: true, existing: null })
  await first.plan('Call', 'Write')
  expect(await folder.titles()).toEqual(['Call', 'Write'])

  const next = device.open()
  await next.start()
  await next.plan('Read')
  expect(await folder.titles()).toEqual(['Read'])
  expect(next.view).toMatchObject({ folderName: 'Backups', permission: 'granted', status: 'idle' })
  expect(next.onNeedsReconnect).not.toHaveBeenCalled()
})

it('writes over a copy that was there first only when the user says so', async () => {
  const folder = createFolder({ [liveFile]: fullCopy })
  const device = createDevice(folder)
  const first = device.open()
  expect(await first.connect()).toEqual({ ok: true, existing: { savedAt: '2026-03-01T08:00:00.000Z' } })
  await first.plan('New')
  // The question was left open.
  const next = device.open()
  await next.start()
  await next.plan('Newer')
  expect(await folder.text()).toBe(fullCopy)
  expect(next.view.status).toBe('guarded')

  await next.armOverwrite()
  expect(await folder.titles()).toEqual(['Newer'])
  await next.plan('Newest')
  expect(await folder.titles()).toEqual(['Newest'])
})

it('never replaces a full copy by an emptied planner, nor by what is planned anew in it', async () => {
  const folder = createFolder()
  const device = createDevice(folder, planOf('Ten years'))
  const first = device.open()
  await first.connect()
  await first.plan()
  expect(first.view.status).toBe('guarded')
  expect(first.onNeedsReconnect).toHaveBeenCalledOnce()
  await first.plan('Buy milk')
  const next = device.open()
  await next.start()
  await next.plan('Buy milk', 'Buy bread')
  expect(await folder.titles()).toEqual(['Ten years'])
  expect(next.onNeedsReconnect).toHaveBeenCalledOnce()
  expect(await next.openForRestore()).toMatchObject({ data: { tasks: [{ title: 'Ten years' }] } })
})

it('does not write over a copy that it fails to read, and tries again with the next change', async () => {
  const folder = createFolder()
  const device = createDevice(folder, planOf('Ten years'))
  await device.open().connect()
  const next = device.open()
  folder.faults.reading = true
  await next.start()
  await next.plan()
  expect(next.view.status).toBe('error')
  folder.faults.reading = false
  expect(await folder.titles()).toEqual(['Ten years'])
  await next.plan('Ten years', 'One more')
  expect(next.view.status).toBe('idle')
  expect(await folder.titles()).toEqual(['Ten years', 'One more'])
})

it('tells at the next start that the folder takes nothing any more', async () => {
  const folder = createFolder()
  const device = createDevice(folder)
  await device.open().connect()
  folder.faults.writing = true
  const next = device.open()
  await next.start()
  expect(next.onNeedsReconnect).toHaveBeenCalledOnce()
})

it('asks for another folder when the one that was picked holds no copy', async () => {
  const device = createDevice(createFolder())
  const backup = device.open()
  expect(await backup.openForRestore()).toBeNull()
  device.folder = createFolder({ [liveFile]: fullCopy })
  expect(await backup.openForRestore()).toEqual(JSON.parse(fullCopy))
})

it('does not take up a folder whose copy it fails to read', async () => {
  const folder = createFolder({ [liveFile]: fullCopy })
  folder.faults.reading = true
  const device = createDevice(folder)
  const first = device.open()
  expect(await first.connect()).toEqual({ ok: false })
  expect(first.view).toMatchObject({ folderName: null, status: 'error' })
  folder.faults.reading = false
  const next = device.open()
  await next.start()
  expect(next.view.status).toBe('disconnected')
  expect(await folder.text()).toBe(fullCopy)
})

it('keeps a text that nobody understands under another name', async () => {
  const folder = createFolder({ [liveFile]: '{"data":{"tasks":[{"tit' })
  await createDevice(folder).open().connect()
  expect(await folder.titles()).toEqual(['Call'])
  expect(await folder.text('tolvane-data-unreadable-2026-03-11-0815.json')).toBe('{"data":{"tasks":[{"tit')
})

it('keeps the copy while the ledger of Dos cannot be read', async () => {
  const folder = createFolder()
  const device = createDevice(folder)
  const backup = device.open()
  await backup.connect()
  vi.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(() => {
    throw new Error('The disk does not answer')
  })
  await backup.plan('Without Dos')
  expect(backup.view.status).toBe('error')
  expect(await folder.titles()).toEqual(['Call'])
})

it('adds a snapshot a day, keeps 30 and touches no other file', async () => {
  const snapshots = Array.from(
    { length: 30 },
    (_, index) => `tolvane-backup-2026-01-${String(index + 1).padStart(2, '0')}-0815.json`,
  )
  const others = ['letters.json', 'tolvane-backup-2026-01-01.json', 'tolvane-backup-2026-01-01-0815.json.bak']
  const folder = createFolder(Object.fromEntries([...snapshots, ...others].map(name => [name, 'x'])))
  const device = createDevice(folder)
  const backup = device.open()
  await backup.connect()
  device.pass(day - 1000)
  await backup.plan('Too early')
  device.pass(1000)
  await backup.plan('Next day')
  const names = folder.names()
  expect(names).toEqual(expect.arrayContaining([...others, liveFile]))
  expect(names.filter(name => !others.includes(name) && name !== liveFile)).toEqual([
    ...snapshots.slice(2),
    'tolvane-backup-2026-03-11-0815.json',
    'tolvane-backup-2026-03-12-0815.json',
  ])
  expect(await folder.titles('tolvane-backup-2026-03-12-0815.json')).toEqual(['Next day'])

  folder.faults.removing = true
  for (const title of ['One', 'Two']) {
    device.pass(day / 2)
    await backup.plan(title)
  }
  // One more, though none could go.
  expect(backup.view.status).toBe('idle')
  expect(folder.names()).toHaveLength(names.length + 1)
})

it('waits for permission, and says so once', async () => {
  const folder = createFolder()
  const device = createDevice(folder)
  await device.open().connect()
  device.access = 'prompt'
  const next = device.open()
  await next.start()
  await next.plan('Later')
  next.stop()
  await next.start()
  expect(next.view.permission).toBe('prompt')
  expect(next.onNeedsReconnect).toHaveBeenCalledOnce()
  expect(await folder.titles()).toEqual(['Call'])
  await next.reconnect()
  expect(await folder.titles()).toEqual(['Later'])
})

it('writes what was changed during a write once it is over, and at once when the page is left', async () => {
  const folder = createFolder()
  const device = createDevice(folder)
  const backup = device.open()
  await backup.connect()
  const before = device.writes
  for (const title of ['One', 'Two', 'Three']) {
    device.texts.set(tasksKey, planOf(title))
    backup.scheduleWrite()
    backup.flush()
    if (title === 'One') await vi.waitFor(() => expect(device.writes).toBe(before + 1))
  }
  await vi.waitFor(async () => expect(await folder.titles()).toEqual(['Three']))
  expect(device.writes).toBe(before + 2)
  backup.flush()
  expect(backup.view.status).toBe('idle')
})

it('forgets the folder', async () => {
  const folder = createFolder()
  const device = createDevice(folder)
  const backup = device.open()
  await backup.connect()
  await backup.disconnect()
  await backup.plan('Later')
  const next = device.open()
  await next.start()
  expect(next.view.status).toBe('disconnected')
  expect(await folder.titles()).toEqual(['Call'])
})
