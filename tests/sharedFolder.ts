/*
 * Plays a folder and an iCloud in memory, which several browser contexts share as if each were a
 * device. In the page, installShell offers the objects of the chosen shell and turns their calls
 * into POST requests to "/shell". On the side of the test, join catches these, and answer carries
 * them out on the maps of files. Who has chosen the folder or a side file is kept for each
 * context, while files and counters are common to all. A test can also set a cut, which closes a
 * device's page in the middle of an operation.
 */
import type { BrowserContext } from '@playwright/test'

// The program's shells on several devices, over one folder that another app keeps in step, and over one iCloud.

export type Shell = 'android' | 'ios' | 'mac'
type Place = 'folder' | 'icloud'
/**
 * For "status", "choose" and "leave", the path is no file: "users" or "events" means that side
 * file, and anything else the folder itself. For "list" it is a folder.
 */
type Request = [operation: string, place: Place, path: string, text: string]

/** Where a page goes away for good. "in write" leaves half of the text behind. */
export type Cut = 'before read' | 'before write' | 'in write' | 'after write'

const syncFile = 'tolvane-sync.json'
export const rosterFile = 'ZELVO/users/zelvo-users.json'
export const eventsFile = 'ZELVO/events/zelvo-events.json'

/** Puts the shells' objects on the window. It runs in the page and sees nothing of the test around it. */
function installShell([shell, rosterFile, eventsFile]: [Shell, string, string]) {
  /** Phones answer at once, and block the page meanwhile. */
  function ask(operation: string, place: Place, path = 'tolvane-sync.json', text = '') {
    // The third argument makes the request synchronous, so the page stands still until the route
    // has answered. That is how a bridge method can return its result directly.
    const request = new XMLHttpRequest()
    request.open('POST', '/shell', false)
    request.send(JSON.stringify([operation, place, path, text]))
    return JSON.parse(request.responseText)
  }
  // The phones' bridge hands over JSON as text, where the desktop's hands over objects.
  const asText = (operation: string, place: Place, path?: string, text?: string) =>
    JSON.stringify(ask(operation, place, path, text))

  if (shell === 'mac') {
    const soon =
      (operation: string, place: Place = 'folder') =>
      async (path?: string, text?: string) =>
        ask(operation, place, path, text)
    Object.assign(window, {
      DesktopShellBridge: {
        isDesktopShell: true,
        platform: 'darwin',
        // An absent file's answer has no text, which becomes null. An empty file stays "" and so
        // differs from it.
        readICloud: async () => ask('read', 'icloud').text ?? null,
        writeICloud: async (text: string) => ask('write', 'icloud', undefined, text),
        listICloudFiles: soon('list', 'icloud'),
        readICloudFile: async (path: string) => ask('read', 'icloud', path).text ?? null,
        writeICloudFile: soon('write', 'icloud'),
        deleteICloudFile: soon('remove', 'icloud'),
        makeICloudDir: async () => true,
        directAccess: {
          restore: soon('status'),
          status: soon('status'),
          pick: soon('choose'),
          disconnect: soon('leave'),
          read: soon('read'),
          // Only the text is passed here, so the path is left undefined and falls back to the sync
          // file. With soon, the text would land in the place of the path.
          write: async (text: string) => ask('write', 'folder', undefined, text),
          deleteFile: soon('remove'),
          paths: {
            list: soon('list'),
            read: soon('read'),
            write: soon('write'),
            remove: soon('remove'),
            // Folders exist only as the beginnings of paths, so there is nothing to make.
            makeDir: async () => true,
          },
        },
      },
    })
    return
  }

  // The choice is recorded at once, but the page hears of it in a callback after this call has
  // returned. Without a kind, the default path stands in, which is no side file, so the folder is
  // chosen.
  function pick(kind?: string) {
    const answer = asText('choose', 'folder', kind)
    setTimeout(() => window.__tlDirectAccessPicked?.(answer))
  }
  Object.assign(window, {
    TolvaneIOS: shell === 'ios' || undefined,
    TolvaneNative: {
      iCloudAvailable: () => '{"available":true}',
      readICloudSync: () => ask('read', 'icloud').text ?? null,
      writeICloudSync: (text: string) => JSON.stringify({ ok: ask('write', 'icloud', undefined, text) }),
      iCloudListFiles: (folder: string) => asText('list', 'icloud', folder),
      iCloudReadFile: (path: string) => ask('read', 'icloud', path).text ?? null,
      iCloudWriteFile: (path: string, text: string) => JSON.stringify({ ok: ask('write', 'icloud', path, text) }),
      iCloudMakeDir: () => '{"ok":true}',
      // "ok" is false where there was no such file, since the map's delete says whether it removed
      // something.
      iCloudDeleteFile: (path: string) => JSON.stringify({ ok: ask('remove', 'icloud', path) }),
    },
    TolvaneDirectAccess: {
      status: () => asText('status', 'folder'),
      pickFolder: pick,
      pickFile: pick,
      createFile: pick,
      disconnect: () => asText('leave', 'folder'),
      read: () => asText('read', 'folder'),
      write: (text: string) => asText('write', 'folder', undefined, text),
      deleteSnapshot: () => asText('remove', 'folder'),
      // Status and forgetting go by the short name "users", reading and writing by the full path
      // of the file.
      usersStatus: () => asText('status', 'folder', 'users'),
      readUsers: () => asText('read', 'folder', rosterFile),
      writeUsers: (text: string) => asText('write', 'folder', rosterFile, text),
      forgetUsers: () => asText('leave', 'folder', 'users'),
      eventsStatus: () => asText('status', 'folder', 'events'),
      readEvents: () => asText('read', 'folder', eventsFile),
      writeEvents: (text: string) => asText('write', 'folder', eventsFile, text),
      forgetEvents: () => asText('leave', 'folder', 'events'),
      listFiles: (dir: string) => asText('list', 'folder', dir),
      readFile: (path: string) => asText('read', 'folder', path),
      writeFile: (path: string, text: string) => asText('write', 'folder', path, text),
      deleteFileAt: (path: string) => asText('remove', 'folder', path),
    },
  })
}

/** As a shell lists a folder; the topmost one is "". */
function namesIn(paths: string[], folder: string): string[] {
  // For "ZELVO/users", the path "ZELVO/users/a.json" gives "a.json". For "", only paths without a
  // slash remain, so "tolvane-sync.json" is listed and the other is not. Subfolders are not named.
  const start = folder && `${folder}/`
  const rests = paths.filter(path => path.startsWith(start)).map(path => path.slice(start.length))
  return rests.filter(rest => !rest.includes('/'))
}

export function sharedFolder() {
  const files: Record<Place, Map<string, string>> = { folder: new Map(), icloud: new Map() }
  const connected = new Set<BrowserContext>()
  /** Who has chosen the files beside the shared one, where that is to be done by itself. */
  const sideFiles: Partial<Record<string, Set<BrowserContext>>> = { users: new Set(), events: new Set() }

  function answer(context: BrowserContext, [operation, place, path, text]: Request): unknown {
    const texts = files[place]
    const found = texts.get(path)
    const chosen = sideFiles[path] ?? connected
    const name = sideFiles[path] ? `zelvo-${path}.json` : 'Plans'
    // A function, so that "choose" tells the state after the context was added.
    const status = () =>
      chosen.has(context) ? { configured: true, name, path: `/${name}`, reachable: true } : { configured: false }
    switch (operation) {
      case 'status':
        return status()
      case 'choose':
        chosen.add(context)
        return status()
      case 'leave':
        return chosen.delete(context)
      case 'read':
        return found === undefined ? { kind: 'absent' } : { kind: 'text', text: found }
      case 'write':
        // Counts writes to both places, also one that a cut leaves half done.
        shared.writes++
        texts.set(path, text)
        return true
      case 'remove':
        return texts.delete(path)
      default:
        return namesIn([...texts.keys()], path)
    }
  }

  const shared = {
    files,
    /** Who has chosen the folder. */
    connected,
    /** What stands in the folder. */
    text: () => files.folder.get(syncFile) ?? null,
    reads: 0,
    writes: 0,
    /** A page of this device is closed as soon as it gets there. */
    cuts: new Map<BrowserContext, Cut>(),

    /** Before its page opens. */
    async join(context: BrowserContext, shell: Shell, isConnected = true) {
      // Without this, the device has to choose the folder in its page first.
      if (isConnected) connected.add(context)
      // The function is sent to the page as source text, so the constants it needs go along as its
      // argument.
      await context.addInitScript(installShell, [shell, rosterFile, eventsFile] as [Shell, string, string])
      await context.route('**/shell', async route => {
        const request: Request = route.request().postDataJSON()
        const [operation, place, path, text] = request
        // A read counts even if the page is closed before it is answered.
        if (operation === 'read') shared.reads++
        const cut = shared.cuts.get(context)
        // A cut ends in the name of its operation: "in write" lets reads and lists pass and waits
        // for the next write, in either place.
        if (!cut?.endsWith(operation)) return route.fulfill({ json: answer(context, request) })
        // A cut works once, so the next page of this device runs undisturbed.
        shared.cuts.delete(context)
        if (cut === 'after write') answer(context, request)
        // Of "abcde", "ab" is left: slice drops the fraction of 2.5. The "before" cuts run neither
        // of these two lines and leave the files as they were.
        if (cut === 'in write') answer(context, [operation, place, path, text.slice(0, text.length / 2)])
        // The request stays unanswered, so the page never learns how far it got.
        await route.request().frame().page().close()
      })
    },
  }
  return shared
}
