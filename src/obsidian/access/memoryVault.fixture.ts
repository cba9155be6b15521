/*
 * Stands in for a vault folder in tests, with the notes kept in one map from path to text and
 * time. Handles for files and folders hold just a path and look into that map at each call, so a
 * save made through `save` is seen by handles opened before it. Folders exist as the beginnings of
 * paths and nowhere else.
 */
import type { VaultFile, VaultFolder } from './vaultFolder'

const notFound = () => new DOMException('none', 'NotFoundError')

/** A vault in memory, by path. `beforeClose` runs when a writer is about to close. */
export function memoryVault(files: Record<string, string> = {}) {
  const notes = new Map(Object.entries(files).map(([path, text]) => [path, { text, at: 1 }]))
  let clock = 1
  const vault = {
    notes,
    beforeClose: async (_path: string) => {},
    read: (path: string) => notes.get(path)?.text ?? null,
    // The clock rises with each save, so even a text of the same length counts as a change when
    // time and size are compared.
    save(path: string, text: string) {
      notes.set(path, { text, at: ++clock })
    },
  }
  const fileAt = (path: string): VaultFile => ({
    kind: 'file',
    name: path.split('/').at(-1) ?? '',
    async getFile() {
      const note = notes.get(path)
      if (!note) throw notFound()
      // Without `arrayBuffer`, the reader of notes takes the `text` branch. The text is that of
      // the moment of opening, since a save puts a new object into the map.
      return { lastModified: note.at, size: note.text.length, text: async () => note.text }
    },
    async createWritable() {
      let written = ''
      return {
        async write(text) {
          written += text
          // The hook runs here because the caller compares the file after writing and before
          // closing. A save made in `close` would come too late to be noticed.
          await vault.beforeClose(path)
        },
        async close() {
          vault.save(path, written)
        },
      }
    },
  })
  const folderAt = (prefix: string): VaultFolder => {
    const names = () =>
      new Set([...notes.keys()].filter(path => path.startsWith(prefix)).map(path => path.slice(prefix.length)))
    return {
      kind: 'directory',
      name: prefix,
      async getDirectoryHandle(name, options) {
        if (!options?.create && ![...names()].some(path => path.startsWith(`${name}/`))) throw notFound()
        return folderAt(`${prefix}${name}/`)
      },
      async getFileHandle(name, options) {
        if (!notes.has(prefix + name)) {
          if (!options?.create) throw notFound()
          vault.save(prefix + name, '')
        }
        return fileAt(prefix + name)
      },
      async *values() {
        const seen = new Set<string>()
        // 'a/b/Plan.md' yields the folder 'a' once, however many notes lie below it.
        for (const path of names()) {
          const [name = '', ...below] = path.split('/')
          if (seen.has(name)) continue
          seen.add(name)
          yield below.length > 0 ? folderAt(`${prefix}${name}/`) : fileAt(prefix + name)
        }
      },
    }
  }
  // The same object is extended, not copied: a `beforeClose` that a test sets later is the one the
  // writers call.
  return Object.assign(vault, { root: folderAt('') })
}
