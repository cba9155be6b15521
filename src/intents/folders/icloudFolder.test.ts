/*
 * Drives receiveAll against an iCloud folder whose native bridge is replaced by an in-memory map
 * from path to text. What is written through the folder, or put straight into the map, comes back
 * through the stubbed list and read calls.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import { newIntentEventId } from '../event/eventIds'
import { buildIntentEvent } from '../event/schemas'
import { eventFiles } from '../receive/eventFiles'
import { receiveAll } from '../receive/receiveAll'
import { openReceiver } from '../receive/receiver.fixture'
import { openIcloudFolder } from './icloudFolder'

let files: Map<string, string>
const folders = new Set<string>()

beforeEach(() => {
  files = new Map()
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('TolvaneIOS', {})
  vi.stubGlobal('TolvaneNative', {
    iCloudListFiles: () => JSON.stringify([...files.keys()].map(path => path.split('/').at(-1))),
    iCloudReadFile: (path: string) => files.get(path) ?? null,
    iCloudMakeDir: (path: string) => JSON.stringify({ ok: Boolean(folders.add(path)) }),
    iCloudWriteFile(path: string, text: string) {
      // Refuses a write until the folder has been made, so the first write of the test has to go
      // through makeDir and its second attempt.
      const ok = folders.has('ZELVO/events')
      if (ok) files.set(path, text)
      return JSON.stringify({ ok })
    },
  })
})

const eventOf = (title: string) =>
  buildIntentEvent({ action: 'create', payload: { title }, emittedBy: 'app.lifezelvo', eventId: newIntentEventId() })

it('takes a file once it has arrived on the device, and no encrypted one', async () => {
  const folder = openIcloudFolder(null)
  const receiver = openReceiver()
  const look = () => receiveAll(eventFiles(folder, 86_400_000, null), receiver.world)
  const [milk, tea] = [eventOf('Milk'), eventOf('Tea')]
  await folder.write(`${milk.event_id}.json`, '{"downloading":true}')
  await folder.write(`${tea.event_id}.json`, JSON.stringify({ ...tea, encrypted: true }))
  await look()
  files.set(`ZELVO/events/${milk.event_id}.json`, JSON.stringify(milk))
  await look()
  // Both files are still there for this look, yet the log expected below has one line for each.
  await look()
  expect([receiver.titles(), receiver.log]).toEqual([['Milk'], ['encrypted_on_icloud', 'Milk']])
})
