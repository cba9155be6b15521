/*
 * Serves a folder on disk through the parts of the notes app's interface that a plugin calls, and
 * announces changes as events. A map from path to file object and parsed cache is the shared state
 * behind the vault, metadata and frontmatter objects. Changes enter it through write, which saves
 * and reports at once, or through look, which compares the folder with the map. Both pass through
 * take, which updates the map before it fires, so a listener finds the new state. The first look
 * runs before the vault is returned, so nobody hears of the notes already there.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { CachedMetadata, DataAdapter, EventRef, FileManager, MetadataCache, TFile, Vault } from 'obsidian'
import type { Clock } from './clock'

// The notes of a real folder, as the notes app shows them to its plugins.

type Listener = (...values: never[]) => unknown

export class Events {
  private readonly listeners: { name: string; listener: Listener }[] = []

  on(name: string, listener: Listener): EventRef {
    const entry = { name, listener }
    this.listeners.push(entry)
    return entry as unknown as EventRef
  }
  offref(entry: unknown) {
    this.listeners.splice(this.listeners.indexOf(entry as never), 1)
  }
  trigger(name: string, ...values: unknown[]) {
    // Walks a copy, so a listener that unregisters itself during the call doesn't make the loop
    // skip its neighbour. Promises that listeners return aren't awaited.
    for (const entry of [...this.listeners]) if (entry.name === name) entry.listener(...(values as never[]))
  }
}

/** What the plugin reads of a note's cache. */
export function cacheOf(text: string): CachedMetadata {
  // Frontmatter counts only at the very start of the text, and ends at the first closing fence.
  const [, yaml = ''] = /^---\n(.*?)\n---(\n|$)/s.exec(text) ?? []
  const lines = text.split('\n')
  // A hash must follow white space or start the text, and a tag character must come next, so
  // neither "a#b" nor the heading "## Tasks" yields a tag.
  const tags = [...text.matchAll(/(?<=^|\s)#[\p{L}\p{N}_/-]+/gu)].map(([tag]) => ({ tag }))
  const blocks = lines.flatMap(line => /\s\^([\w-]+)\s*$/.exec(line)?.[1] ?? [])
  return {
    frontmatter: yaml ? readYaml(yaml) : undefined,
    tags,
    blocks: Object.fromEntries(blocks.map(id => [id, { id }])),
    listItems: lines.flatMap(line => {
      // A plain "- milk" gives undefined, "- [ ] milk" a space and "- [x] milk" an x. Callers tell
      // tasks from other list items by that undefined.
      const task = /^\s*- (\[(.)\] )?/.exec(line)
      return task ? [{ task: task[2] }] : []
    }),
  } as unknown as CachedMetadata
}

/** Texts and lists of them. */
function readYaml(yaml: string): Record<string, unknown> {
  const values: Record<string, unknown> = {}
  let list: unknown[] = []
  const read = (text: string) => (/^["[]/.test(text) ? JSON.parse(text) : text)
  for (const line of yaml.split('\n')) {
    // A name can't start with white space or a dash, so "  - a" falls through to the list branch
    // below.
    const [, name, value] = /^([^\s:-][^:]*):\s*(.*)$/.exec(line) ?? []
    if (name) {
      list = []
      // An empty value stores the list itself, and later items are pushed into that same array:
      // "tags:" followed by "  - a" becomes tags with one entry, "a".
      values[name] = value ? read(value) : list
    } else if (/^\s*- /.test(line)) list.push(read(line.replace(/^\s*- /, '').trim()))
  }
  return values
}

const writeYaml = (values: Record<string, unknown>) =>
  Object.entries(values)
    .map(([name, value]) =>
      Array.isArray(value) ? [`${name}:`, ...value.map(item => `  - ${item}`)].join('\n') : `${name}: ${value}`,
    )
    .join('\n')

interface Known {
  file: TFile
  cache: CachedMetadata
}

export function openVault(folder: string, { at: timeOf }: Clock) {
  const events = new Events()
  const notes = new Map<string, Known>()
  const at = (path: string) => join(folder, path)

  function statOf(path: string) {
    const { mtimeMs, ctimeMs, size } = statSync(at(path))
    return { mtime: timeOf(mtimeMs), ctime: timeOf(ctimeMs), size }
  }

  function take(path: string): TFile {
    const name = path.split('/').at(-1) ?? ''
    const known = notes.get(path)
    // The file object of a known path is kept, so whoever holds it sees the new stat.
    const file = known?.file ?? ({ path, name, basename: name.replace(/\.md$/, ''), extension: 'md' } as TFile)
    file.stat = statOf(path)
    notes.set(path, { file, cache: cacheOf(readFileSync(at(path), 'utf8')) })
    events.trigger(known ? 'modify' : 'create', file)
    return file
  }

  const pathsNow = () =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .map(path => path.replaceAll('\\', '/'))
      .filter(path => path.endsWith('.md') && !path.split('/').some(segment => segment.startsWith('.')))

  /** What other programs have changed. */
  function look() {
    const present = new Set(pathsNow())
    for (const path of present) {
      const { mtime, size } = statOf(path)
      const known = notes.get(path)?.file.stat
      // For a note not known yet the first comparison is already true, so the size of undefined
      // isn't read.
      if (known?.mtime !== mtime || known.size !== size) take(path)
    }
    // Runs after the additions, so a note moved by another program shows up as a create followed
    // by a delete.
    for (const [path, { file }] of notes) {
      if (present.has(path)) continue
      notes.delete(path)
      events.trigger('delete', file)
    }
  }

  function write(path: string, text: string) {
    const before = notes.get(path)?.file.stat.mtime ?? 0
    writeFileSync(at(path), text)
    // A file system may not tell two writes of the same moment apart.
    while (statOf(path).mtime === before) writeFileSync(at(path), text)
    // Recording the new stat here keeps the next look from reporting the same write again.
    return take(path)
  }

  const adapter: Pick<DataAdapter, 'exists' | 'read' | 'write' | 'mkdir'> = {
    exists: async path => existsSync(at(path)),
    read: async path => readFileSync(at(path), 'utf8'),
    // Leaves the map alone and fires nothing; a note written this way is noticed at the next look.
    write: async (path, text) => writeFileSync(at(path), text),
    async mkdir(path) {
      mkdirSync(at(path), { recursive: true })
    },
  }

  const read = async ({ path }: TFile) => readFileSync(at(path), 'utf8')
  const vault = {
    adapter: adapter as DataAdapter,
    read,
    cachedRead: read,
    on: events.on.bind(events),
    getFileByPath: path => notes.get(path)?.file ?? null,
    getFolderByPath: path => (existsSync(at(path)) ? ({ path } as never) : null),
    getMarkdownFiles: () => [...notes.values()].map(({ file }) => file),
    async createFolder(path) {
      mkdirSync(at(path), { recursive: true })
      return { path } as never
    },
    async create(path, text) {
      if (existsSync(at(path))) throw new Error('File already exists.')
      return write(path, text)
    },
    async process(file, change) {
      // Reading, changing and writing happen without an await between them, so nothing else in
      // this process can write in the middle.
      const text = change(readFileSync(at(file.path), 'utf8'))
      write(file.path, text)
      return text
    },
    async rename(file, path) {
      const before = file.path
      mkdirSync(dirname(at(path)), { recursive: true })
      renameSync(at(before), at(path))
      const known = notes.get(before) as Known
      notes.delete(before)
      const name = path.split('/').at(-1) ?? ''
      // The same object goes on under its new path. The map is keyed anew before the event, so
      // listeners can look the note up at once.
      Object.assign(file, { path, name, basename: name.replace(/\.md$/, '') })
      notes.set(path, known)
      events.trigger('rename', file, before)
    },
    async delete(file) {
      rmSync(at(file.path))
      look()
    },
  } satisfies Partial<Vault>

  const metadataCache: Pick<MetadataCache, 'getFileCache' | 'getFirstLinkpathDest'> = {
    getFileCache: ({ path }) => notes.get(path)?.cache ?? null,
    getFirstLinkpathDest(name) {
      // The slash put before both sides keeps "den" from matching "Garden.md", while "Lists/Home"
      // still finds its note.
      const wanted = `${name}.md`.toLowerCase()
      const files = [...notes.values()].map(({ file }) => file)
      return files.find(file => `/${file.path.toLowerCase()}`.endsWith(`/${wanted}`)) ?? null
    },
  }

  const fileManager: Pick<FileManager, 'processFrontMatter'> = {
    async processFrontMatter(file, change) {
      const text = readFileSync(at(file.path), 'utf8')
      const values = { ...cacheOf(text).frontmatter }
      change(values)
      const body = text.replace(/^---\n.*?\n---\n/s, '')
      // Once the last value is removed the fences go too, rather than leaving an empty block.
      write(file.path, Object.keys(values).length > 0 ? `---\n${writeYaml(values)}\n---\n${body}` : body)
    },
  }

  look()
  return { vault, metadataCache, fileManager, look, write }
}
