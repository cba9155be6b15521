import { createHash } from 'node:crypto'
import { expect, it } from 'vitest'
import { payloadHash } from './accountPayload'
import { type SyncedPayload, syncedStorageKeys } from './syncedKeys'

// Devices keep the hashes of unconfirmed uploads from one version of the page to the next.
it.each<SyncedPayload>([{}, { 'dar-adarave-tasks': `["${'茶😀'.repeat(50_000)}"]`, 'hush-focus-base': '{}' }])(
  'hashes the JSON list of all texts (%#)',
  async payload => {
    const texts = JSON.stringify(syncedStorageKeys.map(key => payload[key] ?? null))
    expect(await payloadHash(payload, async () => {})).toBe(createHash('sha256').update(texts).digest('hex'))
  },
)
