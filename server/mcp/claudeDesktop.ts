import { copyFile, mkdir, readFile, realpath, rename, writeFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { isMap } from '../../src/lib/isMap'
import type { ClaudeSetupAnswer } from '../../src/platform/bridges'

const name = 'claude_desktop_config.json'

/** Where Claude Desktop has its settings; it runs on no other system. */
export const claudeFile = (): string | undefined =>
  ({
    darwin: join(homedir(), 'Library/Application Support/Claude', name),
    win32: join(process.env.APPDATA ?? join(homedir(), 'AppData/Roaming'), 'Claude', name),
  })[process.platform as string]

const isMissing = (error: unknown) => (error as NodeJS.ErrnoException).code === 'ENOENT'

const textOf = (file: string) =>
  readFile(file, 'utf8').catch(error => {
    if (isMissing(error)) return null
    throw error
  })

/** Null when it is nothing to which an entry can be added. */
function parse(text: string): Record<string, unknown> | null {
  try {
    // Some editors put a mark before the text.
    const settings: unknown = JSON.parse(text.replace(/^\uFEFF/, '').trim() || '{}')
    return isMap(settings) && isMap(settings.mcpServers ?? {}) ? settings : null
  } catch {
    return null
  }
}

/** Adds the planner to the programs that Claude Desktop starts, and keeps the rest of the file. */
export async function setUpClaude(file: string, entry: object, now = new Date()): Promise<ClaudeSetupAnswer> {
  const servers = { Tolvane: entry }
  const failure = { ok: false as const, path: file, manualEntry: JSON.stringify({ mcpServers: servers }, null, 2) }
  try {
    // Some keep their settings elsewhere, and only a link here.
    const place = await realpath(file).catch(() => file)
    const text = await textOf(place)
    const settings = parse(text ?? '')
    if (!settings) return { ...failure, reason: 'unparseable' }
    const backupPath = text === null ? null : `${place}.${now.toISOString().replaceAll(':', '-')}.backup`
    if (backupPath) await copyFile(place, backupPath)
    else await mkdir(dirname(place), { recursive: true })
    const next = { ...settings, mcpServers: { ...(settings.mcpServers as object), ...servers } }
    // In one step, or Claude Desktop could read one half. It holds the token now.
    await writeFile(`${place}.new`, `${JSON.stringify(next, null, 2)}\n`, { mode: 0o600 })
    await rename(`${place}.new`, place)
    return { ok: true, action: backupPath ? 'added' : 'created', backupPath }
  } catch (error) {
    return { ...failure, reason: 'write_failed', error: (error as Error).message }
  }
}
