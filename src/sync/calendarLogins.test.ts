/*
 * Follows calendar passwords between two devices of one user through a file on a server, first
 * encrypted, then plain. `openAnns` wraps a device so that passwords are set, synced and unsealed
 * with that device's own key. The tests let the devices sync in turn, compare the logins that each
 * holds, and check that further syncs only read.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { CalendarFeed } from '../tasks'
import { clock, config, type Device, openDevice, Server } from './webdav/devices.fixture'

beforeEach(() => {
  // An hour after `updatedAt`, so an entry stamped with this clock is newer than one with the
  // default stamp.
  clock.now = new Date('2026-03-11T09:00:00Z')
  vi.spyOn(console, 'info').mockReturnValue()
})

const updatedAt = '2026-03-11T08:00:00.000Z'
const school: CalendarFeed = { id: 'school', url: 'https://school.example/a.ics' }
/**
 * An entry of another user on the same device, which has to reach the file unchanged.
 */
const otherUser = { syncUrl: 'https://ben.example/a.ics', updatedAt }

interface Entry {
  icsCalendars: CalendarFeed[]
  auth?: { username: string; appPassword: string }
  updatedAt: string
}

/** A device of Ann's, whose browser has a key of its own. */
async function openAnns(server: Server, passphrase: string) {
  const device: Device = await openDevice(server, ['water the plants'])
  // Each method makes this the global again before it works, since the devices share one global
  // and the key must be this device's.
  const browser = indexedDB
  const { seal, unseal } = await import('../platform/secrets')
  const slice = device.slice('calendarConfigByUser')
  const entry = () => (slice.now() as { ann: Entry }).ann
  await device.sync.saveSettings({ config: { ...config, encryptionEnabled: passphrase !== '' }, passphrase })
  return {
    entry,
    async sync() {
      vi.stubGlobal('indexedDB', browser)
      // Emptied first, so that the result lists the requests of this sync alone.
      server.requests = []
      await device.sync.sync()
      // A first sync may stop at a question about whose plans to keep; merging lets both sides'
      // entries meet.
      if (device.view.cloudSyncConflict) await device.sync.answerFirstSync('merge')
      expect(device.view.failure ?? null).toBeNull()
      return server.requests
    },
    /** Null for none. */
    async setPassword(password: string | null, stamp = updatedAt) {
      vi.stubGlobal('indexedDB', browser)
      const sealed = password && (await seal(password))
      const login = sealed ? { username: 'ann', password: sealed, passwordHost: 'school.example' } : {}
      const auth = sealed && { auth: { username: 'ann', appPassword: sealed } }
      slice.take({ ben: otherUser, ann: { icsCalendars: [{ ...school, ...login }], ...auth, updatedAt: stamp } })
    },
    async passwords() {
      vi.stubGlobal('indexedDB', browser)
      // The same password sits in two places, the calendar and `auth`, and both have to arrive.
      const sealed = [entry().icsCalendars[0]?.password, entry().auth?.appPassword]
      expect(JSON.stringify(slice.now())).not.toContain('secret')
      return Promise.all(sealed.map(text => text && unseal(text)))
    },
  }
}

it('takes logins to the other devices of a user in an encrypted file, sealed on each', async () => {
  const server = new Server()
  const laptop = await openAnns(server, 'correct horse')
  await laptop.setPassword('secret')
  await laptop.sync()
  const phone = await openAnns(server, 'correct horse')
  // As old as the laptop's.
  await phone.setPassword(null)
  await phone.sync()
  expect(await phone.passwords()).toEqual(['secret', 'secret'])
  // The same password under two keys: each device has sealed it for itself.
  expect(phone.entry().auth?.appPassword).not.toBe(laptop.entry().auth?.appPassword)
  const known = phone.entry()
  for (const device of [laptop, phone, laptop, phone]) expect(await device.sync()).toEqual(['read'])
  // The very same object, not just an equal one: a known password gets its old seal back, so
  // reading the file brings no change.
  expect(phone.entry()).toBe(known)

  await phone.setPassword('new secret', clock.now.toISOString())
  await phone.sync()
  await laptop.sync()
  expect(await laptop.passwords()).toEqual(['new secret', 'new secret'])
  expect(await phone.sync()).toEqual(['read'])
})

it('keeps logins out of a plain file, and on the device', async () => {
  const server = new Server()
  const laptop = await openAnns(server, '')
  await laptop.setPassword('secret')
  await laptop.sync()
  expect(server.data().calendarConfigByUser).toEqual({ ben: otherUser, ann: { icsCalendars: [school], updatedAt } })

  const phone = await openAnns(server, '')
  await phone.setPassword('another secret')
  await phone.sync()
  for (const device of [laptop, phone, laptop, phone]) expect(await device.sync()).toEqual(['read'])
  // Without its first letter the word matches `password`, `passwordHost` and `appPassword` alike.
  expect(server.text).not.toContain('assword')
  // Neither device loses or swaps its password, though both entries bear the same stamp.
  expect([await laptop.passwords(), await phone.passwords()]).toEqual([
    ['secret', 'secret'],
    ['another secret', 'another secret'],
  ])
})
