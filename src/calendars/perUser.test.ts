import { expect, it } from 'vitest'
import { calendarsOf, type OwnCalendars, ownCalendars, withOwnEntry, withoutOwnLogins } from './perUser'

const now = new Date('2026-03-11T09:00:00Z')
const meta = { name: 'Work', color: 'bg-gray-600', enabled: true }
const feed = (id: string) => ({ id, name: id, url: `https://${id}.example/a.ics`, color: 'bg-blue-600', enabled: true })
const secret = { username: 'ann', password: 'secret' }
const device: OwnCalendars = {
  syncUrl: 'https://work.example/a.ics',
  primaryCalendarMeta: meta,
  icsCalendars: [{ ...feed('school'), ...secret }, feed('choir')],
  taskCalendarUrl: 'https://todo.example/',
}
const nothing = calendarsOf({})

it('keeps the calendars of whoever first shares the planner, and none that another user has', () => {
  expect(ownCalendars(device, {}, 'ann', now)).toEqual(device)
  const anns = withOwnEntry({}, 'ann', device, now)
  const onBensDevice = { ...device, icsCalendars: [...device.icsCalendars, feed('football')] }
  expect(ownCalendars(onBensDevice, anns, 'ben', now)).toEqual({ ...nothing, icsCalendars: [feed('football')] })
})

it('joins what the entry of the user and a further device of theirs have', () => {
  const config = withOwnEntry(
    {},
    'ann',
    { ...nothing, syncUrl: 'https://home.example', icsCalendars: [feed('choir')] },
    now,
  )
  const own = ownCalendars(device, config, 'ann', now)
  expect(own.icsCalendars.map(({ url }) => url)).toEqual([feed('choir').url, device.syncUrl, feed('school').url])
  expect([own.syncUrl, own.taskCalendarUrl]).toEqual(['https://home.example', device.taskCalendarUrl])
})

it('writes the entry when something has changed, without a password', () => {
  expect(withOwnEntry({}, 'ann', nothing, now)).toEqual({})
  const config = withOwnEntry({}, 'ann', device, now)
  expect(JSON.stringify(config)).not.toContain('secret')
  expect(config.ann?.icsCalendars?.map(({ id }) => id)).toEqual(['primary', 'school', 'choir'])
  expect(withOwnEntry(config, 'ann', calendarsOf(config.ann ?? {}, device.icsCalendars), now)).toBe(config)
  expect(withOwnEntry(config, 'ann', { ...device, syncUrl: '' }, now).ann?.updatedAt).toBe('2026-03-11T09:00:00.001Z')
})

it('reads an entry that has null in place of its calendars', () => {
  const config = JSON.parse('{"ann":{"icsCalendars":null}}')
  expect(withOwnEntry(config, 'ann', nothing, now, { username: '', appPassword: '', caldavBaseUrl: '' })).toBe(config)
  expect(withoutOwnLogins(config, 'ann', now)).toBe(config)
})

it('adds the logins while they may travel, and takes them back', () => {
  const auth = { username: 'ann', appPassword: 'secret', caldavBaseUrl: '' }
  const plain = withOwnEntry({}, 'ann', device, now)
  const later = new Date(now.getTime() + 1000)
  const config = withOwnEntry(plain, 'ann', device, later, auth)
  expect(config.ann).toMatchObject({ updatedAt: plain.ann?.updatedAt, auth })
  expect(config.ann?.icsCalendars?.[1]).toMatchObject(secret)
  // The third feed needs none; another device may know better.
  expect(config.ann?.icsCalendars?.[2]).toEqual(feed('choir'))
  // As another device of the user has them then.
  const own = calendarsOf(config.ann ?? {})
  expect(withOwnEntry(config, 'ann', own, later, auth)).toBe(config)
  expect(withOwnEntry(config, 'ann', own, later)).toBe(config)

  const emptied = withOwnEntry(config, 'ann', own, later, { ...auth, username: '', appPassword: '' })
  expect(emptied.ann).toMatchObject({ updatedAt: later.toISOString(), auth: { appPassword: '' } })
  const without = withoutOwnLogins(config, 'ann', later)
  expect(without).toEqual({ ann: { ...plain.ann, updatedAt: later.toISOString() } })
  expect(withoutOwnLogins(without, 'ann', later)).toBe(without)
})
