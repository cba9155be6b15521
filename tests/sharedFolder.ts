import type { BrowserContext } from '@playwright/test'

// The program's shells on several devices, over one folder that another app keeps in step, and over one iCloud.

export type Shell = 'android' | 'ios' | 'mac'
type Place = 'folder' | 'icloud'
type Request = [operation: string, place: Place, path: string, text: string]

/** Where a page goes away for good. "in write" leaves half of the text behind. */
export type Cut = 'before read' | 'before write' | 'in write' | 'after write'

const syncFile = 'tolvane-sync.json'

/** Puts the shells' objects on the window. It runs in the page and sees nothing of the test around it. */
function installShell(shell: Shell) {
  /** Phones answer at once, and block the page meanwhile. */
  function ask(operation: string, place: Place, path = 'tolvane-sync.json', text = '') {
    const request = new XMLHttpRequest()
    request.open('POST', '/shell', false)
    request.send(JSON.stringify([operation, place, path, text]))
    return JSON.parse(request.responseText)
  }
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
        readICloud: async () => ask('read', 'icloud').text ?? null,
        writeICloud: async (text: string) => ask('write', 'icloud', undefined, text),
        listICloudFiles: soon('list', 'icloud'),
        deleteICloudFile: soon('remove', 'icloud'),
        directAccess: {
          restore: soon('status'),
          status: soon('status'),
          pick: soon('choose'),
          disconnect: soon('leave'),
          read: soon('read'),
          write: async (text: string) => ask('write', 'folder', undefined, text),
          deleteFile: soon('remove'),
          paths: {
            list: soon('list'),
            read: soon('read'),
            write: soon('write'),
            remove: soon('remove'),
            makeDir: async () => true,
          },
        },
      },
    })
    return
  }

  function pick() {
    const answer = asText('choose', 'folder')
    setTimeout(() => window.__tlDirectAccessPicked?.(answer))
  }
  Object.assign(window, {
    TolvaneIOS: shell === 'ios' || undefined,
    TolvaneNative: {
      iCloudAvailable: () => '{"available":true}',
      readICloudSync: () => ask('read', 'icloud').text ?? null,
      writeICloudSync: (text: string) => JSON.stringify({ ok: ask('write', 'icloud', undefined, text) }),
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
      usersStatus: () => '{"configured":false}',
      eventsStatus: () => '{"configured":false}',
      listFiles: (dir: string) => asText('list', 'folder', dir),
      readFile: (path: string) => asText('read', 'folder', path),
      writeFile: (path: string, text: string) => asText('write', 'folder', path, text),
      deleteFileAt: (path: string) => asText('remove', 'folder', path),
    },
  })
}

export function sharedFolder() {
  const files: Record<Place, Map<string, string>> = { folder: new Map(), icloud: new Map() }
  const connected = new Set<BrowserContext>()

  function answer(context: BrowserContext, [operation, place, path, text]: Request): unknown {
    const texts = files[place]
    const found = texts.get(path)
    const status = () =>
      connected.has(context)
        ? { configured: true, name: 'Plans', path: '/Plans', reachable: true }
        : { configured: false }
    switch (operation) {
      case 'status':
        return status()
      case 'choose':
        connected.add(context)
        return status()
      case 'leave':
        return connected.delete(context)
      case 'read':
        return found === undefined ? { kind: 'absent' } : { kind: 'text', text: found }
      case 'write':
        shared.writes++
        texts.set(path, text)
        return true
      case 'remove':
        return texts.delete(path)
      default:
        return [...texts.keys()]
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
      if (isConnected) connected.add(context)
      await context.addInitScript(installShell, shell)
      await context.route('**/shell', async route => {
        const request: Request = route.request().postDataJSON()
        const [operation, place, path, text] = request
        if (operation === 'read') shared.reads++
        const cut = shared.cuts.get(context)
        if (!cut?.endsWith(operation)) return route.fulfill({ json: answer(context, request) })
        shared.cuts.delete(context)
        if (cut === 'after write') answer(context, request)
        if (cut === 'in write') answer(context, [operation, place, path, text.slice(0, text.length / 2)])
        await route.request().frame().page().close()
      })
    },
  }
  return shared
}
