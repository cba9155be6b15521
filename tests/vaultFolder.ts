import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { Page } from '@playwright/test'

/** In milliseconds: a busy machine takes as long between a look at a note and the write that follows it. */
const busyMs = 2000

type Answers = Record<string, (path: string, text: string) => unknown>

/** A notes vault on the disk, which the page reaches as it does in the desktop shell. */
export async function openVaultFolder(page: Page) {
  /** By how much the clock of the page is behind that of the disk. */
  const lateMs = Date.now() - (await page.evaluate(() => Date.now()))
  const at = (path: string) => join(vault.root, path)
  const vault = {
    root: mkdtempSync(join(tmpdir(), 'vault-')),
    /** The folder that the user shows the planner when it next asks for one. */
    shown: '',
    /** What happens while the user looks for that folder. */
    meanwhile: async () => {},
    /** While it is away, every operation fails. */
    isAway: false,
    read: (path: string) => (existsSync(at(path)) ? readFileSync(at(path), 'utf8') : null),
    write(path: string, text: string) {
      mkdirSync(dirname(at(path)), { recursive: true })
      writeFileSync(at(path), text)
    },
    delete: (path: string) => rmSync(at(path)),
    remove: () => rmSync(vault.root, { recursive: true }),
  }
  /** Each note as the page has last read it, and when. */
  const seen = new Map<string, { known: string | null; at: number }>()
  const kindOf = (path: string) => (statSync(at(path)).isDirectory() ? 'directory' : 'file')
  const answers: Answers = {
    async pick() {
      await vault.meanwhile()
      vault.root = vault.shown || vault.root
      return true
    },
    stat: path => existsSync(at(path)) && { kind: kindOf(path) },
    listDir: path => readdirSync(at(path)).map(name => ({ name, kind: kindOf(join(path, name)) })),
    readFile(path) {
      const text = vault.read(path)
      seen.set(path, { known: text, at: Date.now() })
      return text === null ? { notFound: true } : { text, lastModified: statSync(at(path)).mtimeMs - lateMs }
    },
    writeFile(path, text) {
      const { known, at = 0 } = seen.get(path) ?? {}
      const present = vault.read(path) ?? ''
      // Right between its last look and its write, no program sees what an editor saves. The editor then saves it again.
      const isUnseen = known && present.startsWith(known) && Date.now() - at < busyMs
      const unseen = isUnseen ? present.slice(known.length) : ''
      vault.write(path, text + unseen)
      return true
    },
  }
  await page.exposeFunction('askVault', (operation: string, path = '', text = '') =>
    vault.isAway ? null : (answers[operation]?.(path, text) ?? true),
  )
  await page.addInitScript(() => {
    const ask = (window as unknown as { askVault(...values: string[]): Promise<unknown> }).askVault
    const operations = ['pick', 'restore', 'disconnect', 'stat', 'listDir', 'readFile', 'writeFile']
    const obsidian = Object.fromEntries(operations.map(name => [name, (...values: string[]) => ask(name, ...values)]))
    Object.assign(window, { DesktopShellBridge: { isDesktopShell: true, platform: 'linux', obsidian } })
  })
  return vault
}
