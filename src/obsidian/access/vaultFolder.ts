import type { DesktopVault } from '../../platform/bridges'

// A vault is a folder of notes, as the browser hands one out. That of the desktop shell is wrapped to look the same.

export interface OpenedFile {
  lastModified: number
  size?: number
  text(): Promise<string>
  /** The shell's files have only a text. */
  arrayBuffer?(): Promise<ArrayBuffer>
}

export interface FileWriter {
  write(text: string): Promise<void>
  close(): Promise<void>
  abort?(): Promise<void>
}

export interface VaultFile {
  readonly kind: 'file'
  readonly name: string
  getFile(): Promise<OpenedFile>
  createWritable(): Promise<FileWriter>
}

interface OpenOptions {
  create?: boolean
}

export interface VaultFolder {
  readonly kind: 'directory'
  readonly name: string
  /** Only of the shell: whether the folder still exists. */
  probe?(): Promise<boolean>
  getDirectoryHandle(name: string, options?: OpenOptions): Promise<VaultFolder>
  getFileHandle(name: string, options?: OpenOptions): Promise<VaultFile>
  values(): AsyncIterable<VaultFolder | VaultFile>
}

const notFound = () => new DOMException('A requested file or directory could not be found.', 'NotFoundError')

/** The only failure after which a note may be made anew. */
export const isNotFound = (error: unknown) => (error as Error | null)?.name === 'NotFoundError'

const childOf = (path: string, name: string) => (path ? `${path}/${name}` : name)

type ShellVault = Partial<DesktopVault>

export function createVaultFileHandle(shell: ShellVault, path: string, name: string): VaultFile {
  return {
    kind: 'file',
    name,
    async getFile() {
      const answer = await shell.readFile?.(path)
      if (!answer || answer.notFound) throw notFound()
      if (answer.error) throw new Error(answer.error)
      const text = answer.text ?? ''
      return { lastModified: answer.lastModified ?? 0, size: text.length, text: async () => text }
    },
    async createWritable() {
      let text = ''
      return {
        async write(chunk) {
          text += chunk
        },
        async close() {
          if (!(await shell.writeFile?.(path, text))) throw new Error(`Obsidian: failed to write ${path || name}`)
        },
      }
    },
  }
}

export function createVaultDirectoryHandle(shell: ShellVault, path: string, name: string): VaultFolder {
  async function childPath(child: string, kind: 'file' | 'directory', create = false) {
    const place = childOf(path, child)
    // The shell makes folders when a file in them is written.
    if (!create && ((await shell.stat?.(place)) || null)?.kind !== kind) throw notFound()
    return place
  }
  return {
    kind: 'directory',
    name,
    probe: async () => ((await shell.stat?.(path)) || null)?.kind === 'directory',
    getDirectoryHandle: async (child, options) =>
      createVaultDirectoryHandle(shell, await childPath(child, 'directory', options?.create), child),
    getFileHandle: async (child, options) =>
      createVaultFileHandle(shell, await childPath(child, 'file', options?.create), child),
    async *values() {
      for (const entry of (await shell.listDir?.(path)) ?? []) {
        const make = entry.kind === 'directory' ? createVaultDirectoryHandle : createVaultFileHandle
        yield make(shell, childOf(path, entry.name), entry.name)
      }
    },
  }
}
