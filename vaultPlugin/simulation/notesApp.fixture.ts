/*
 * Stands in for the notes app with a vault that is a map in memory, so the plugin can run without
 * the real one. Files are looked up in the map at each call, and writes go through the vault's
 * save, where the device listens. Local storage lives as long as the app object, thus longer than
 * a bridge that is closed.
 */
import type { App, TFile } from 'obsidian'
import type { memoryVault } from '../../src/obsidian/access/memoryVault.fixture'
import { cacheOf } from '../standIn/vault'
import { request } from './turn.fixture'

// The notes app over a vault in memory: what its plugin uses of it.

export class MarkdownView {
  editor = { hasFocus: () => true, getCursor: () => ({ line: 0, ch: 0 }) }
  constructor(
    readonly file: TFile,
    readonly getViewData: () => string,
  ) {}
}

/** What the plugin imports by the app's name. */
export const notesAppInterface = {
  MarkdownView,
  Platform: { isLinux: true },
  getAllTags: () => [],
  Notice: class {},
  requestUrl: ({ url, ...asked }: { url: string; method: string; body?: string }) => request(url, asked),
}

/** `typed`: by path, what stands in an editor and is not saved yet. */
export function openNotesApp(vault: ReturnType<typeof memoryVault>, typed: () => [path: string, text: string][]): App {
  const { notes, read, save } = vault
  const texts = new Map<string, string>()
  // Gives one file object per path, however often it is asked for, also if the note was deleted
  // and made again meanwhile.
  const known = new Map<string, TFile>()

  function fileAt(path: string): TFile | null {
    if (!notes.has(path) || !path.endsWith('.md')) return null
    const name = path.split('/').at(-1) ?? ''
    const file = known.get(path) ?? {
      ...{ path, name, basename: name.slice(0, -3), extension: 'md' },
      // A getter, since the file object is kept: after a later save it reports the new time and
      // length.
      get stat() {
        const { at = 0, text = '' } = notes.get(path) ?? {}
        return { mtime: at, ctime: at, size: text.length }
      },
    }
    known.set(path, file as TFile)
    return file as TFile
  }
  const textOf = async ({ path }: TFile) => read(path) ?? ''

  return {
    // Kept as JSON, so a loaded value is a copy, and changes to it are lost until saved. A key
    // never saved gives null.
    loadLocalStorage: (key: string) => JSON.parse(texts.get(key) ?? 'null'),
    saveLocalStorage: (key: string, value: unknown) => texts.set(key, JSON.stringify(value)),
    workspace: {
      getLeavesOfType: () =>
        typed().flatMap(([path, text]) => {
          // Text typed for a path without a note opens no view.
          const file = fileAt(path)
          return file ? { view: new MarkdownView(file, () => text) } : []
        }),
    },
    metadataCache: {
      getFileCache: ({ path }: TFile) => (notes.has(path) ? cacheOf(read(path) ?? '') : null),
      // Matches the end of the path after a slash: "Garden" finds "Notes/Garden.md". Without a
      // match, the empty path gives null.
      getFirstLinkpathDest: (name: string) =>
        fileAt([...notes.keys()].find(path => path.endsWith(`/${name}.md`)) ?? ''),
    },
    vault: {
      read: textOf,
      cachedRead: textOf,
      getFileByPath: fileAt,
      getFolderByPath: () => ({}),
      getMarkdownFiles: () => [...notes.keys()].flatMap(path => fileAt(path) ?? []),
      create: async (path: string, text: string) => {
        save(path, text)
        return fileAt(path)
      },
      async process({ path }: TFile, change: (text: string) => string) {
        const before = read(path) ?? ''
        const text = change(before)
        // An unchanged text is not saved, so the note keeps its time and no change is heard.
        if (text !== before) save(path, text)
        return text
      },
      adapter: {
        exists: async () => true,
        async read(path: string) {
          // Fails for a missing file, whereas read of the vault above gives an empty text.
          if (!notes.has(path)) throw new Error('none')
          return read(path)
        },
        write: async (path: string, text: string) => save(path, text),
      },
    },
  } as unknown as App
}
