// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import { formatSyncDiagnosticsReport } from './report'

const now = new Date('2026-03-11T09:00:00Z')
const task = { id: 1, title: 'See the doctor', date: '2026-03-12', startTime: '09:00', lastModified: now.toISOString() }
const file = JSON.stringify({ version: 2, lastModified: now, data: { tasks: [task], unscheduledTasks: [] } })

interface Shells {
  icloud?: string
  folder?: { text?: string | null; copies?: string[]; reachable?: boolean }
}

/** The report of a device whose planner is empty. */
async function check({ icloud, folder }: Shells = {}) {
  vi.resetModules()
  const place = { configured: true, name: 'Plans', reachable: folder?.reachable ?? true }
  const directAccess = folder && {
    restore: async () => place,
    status: async () => place,
    read: async () => (folder.text ? { kind: 'text', text: folder.text } : { kind: 'absent' }),
    paths: { list: async () => ['tolvane-sync.json', ...(folder.copies ?? [])] },
  }
  if (folder) vi.stubGlobal('DesktopShellBridge', { isDesktopShell: true, platform: 'win32', directAccess })
  if (icloud !== undefined) {
    const phone = { iCloudAvailable: () => '{"available":true}', readICloudSync: () => icloud }
    vi.stubGlobal('TolvaneNative', phone)
  }
  const { runSyncDiagnostics } = await import('./runSyncDiagnostics')
  const { directAccessTransport } = await import('../snapshot/directAccess/transport')
  await directAccessTransport.isAvailable()
  const before = JSON.stringify(localStorage)
  const found = await runSyncDiagnostics({
    planner: { buildSyncPayload: () => ({ version: 2, lastModified: now.toISOString(), data: { tasks: [] } }) },
    retentionDays: () => 30,
    now: () => now,
    roster: { folder: () => 'people', fileName: 'people.json' },
  })
  expect(JSON.stringify(localStorage)).toBe(before)
  return formatSyncDiagnosticsReport(found)
}

beforeEach(() => {
  vi.unstubAllGlobals()
  localStorage.clear()
})

it('tells of a plain browser what its store holds', async () => {
  localStorage.setItem('dar-adarave-tasks', JSON.stringify([task]))
  expect(await check()).toBe(`Tolvane sync diagnostics
platform:        web
webdav sync:     not configured
  last synced:   never
diduviviva:      not configured
  last synced:   never
  config:        (none saved on this device)
local tasks:     1
local inbox:     0`)
})

it('tells what iCloud holds, and what the next sync would do', async () => {
  const report = await check({ icloud: file })
  expect(report).toContain(`platform:        ios
container:       AVAILABLE
  raw:           {"available":true}
snapshot file:   present
  size:          ${file.length} B
  lastModified:  2026-03-11T09:00:00.000Z
  tasks/inbox:   1 / 0
sync on device:  on
icloud synced:   never
webdav sync: `)
  expect(report).toContain(`merge dry-run:   would write: no / would apply: YES
  merge flags:   write no / apply YES
  file differs:  (none)
  device differs: tasks: +1 only in result (1)`)
})

it.each([
  ['null', ['snapshot file:   absent\nsync on device:']],
  ['{"downloading":true}', ['snapshot file:   downloading\nsync on device:']],
  [file.slice(0, 60), ['snapshot file:   error\n  size:          60 B', '  error:         unparseable JSON (']],
])('tells of a file that can not be read: %s', async (icloud, parts) => {
  const report = await check({ icloud })
  for (const part of parts) expect(report).toContain(part)
  expect(report).not.toContain('merge dry-run')
})

it('tells of the folder, its copies and the last sweep', async () => {
  const copies = ['merged', 'removed', 'removed'].map(outcome => ({ outcome }))
  const sweep = JSON.stringify({ at: '2026-03-11T08:50:00Z', copies })
  localStorage.setItem('tolvane-direct-access-last-synced:conflicts', sweep)
  expect(await check({ folder: { text: file, copies: ['tolvane-sync (1).json'] } })).toContain(`

direct access:   connected (Plans)
  sync on device: on
  shell status:  {"configured":true,"name":"Plans","reachable":true}
  conflict copies: 1
    snapshot: tolvane-sync (1).json
  last sweep:    2026-03-11T08:50:00Z (1 merged, 2 removed)
  file:          present
    size:          ${file.length} B
    lastModified:  2026-03-11T09:00:00.000Z
    tasks/inbox:   1 / 0
  encryption:    plaintext
  encrypt switch: off
  key:           needed
  merge dry-run:   would write: no / would apply: YES`)
  expect(await check({ folder: { reachable: false } })).toContain('direct access:   unreachable (Plans)')
})

it('sees that an encrypted file is there, and that no key opens it', async () => {
  const envelope = JSON.stringify({ v: 1, enc: 'AES-GCM-256', data: btoa('x'.repeat(60)) })
  const report = await check({ folder: { text: envelope } })
  expect(report).toContain('  encryption:    envelope')
  expect(report).toContain('    error:         cannot decrypt: no key of this device opens it')
  expect(report).not.toContain('merge dry-run')
})

it('holds no password, no token and no title', async () => {
  const vault = {
    enabled: true,
    vaultUrl: 'https://ann:secret@vault.example:8443/x',
    vaultToken: 'secret',
    accountId: '',
  }
  localStorage.setItem('tolvane-vault-config', JSON.stringify(vault))
  const webdav = { enabled: true, provider: 'nextcloud', username: 'ann', appPassword: 'secret' }
  localStorage.setItem('dar-adarave-cloud-sync-config', JSON.stringify(webdav))
  // Parsers quote what they don't understand.
  const report = await check({ icloud: file.replace('"date"', 'date'), folder: { text: file.replace(':1,', ':x,') } })
  expect(report).toContain('enabled yes / url yes (vault.example:8443) / token yes / account id NO')
  expect(report).toContain('webdav sync:     configured (nextcloud)')
  expect(report.match(/unparseable JSON/g)).toHaveLength(2)
  expect(report).not.toMatch(/secret|doctor/)
})
