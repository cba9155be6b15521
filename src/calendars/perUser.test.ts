import { expect, it } from 'vitest'
import { calendarsOf, type OwnCalendars, ownCalendars, withOwnEntry, withoutPasswords } from './perUser'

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
  expect(withoutPasswords({ ann: { auth: secret, icsCalendars: [{ ...feed('a'), ...secret }] } })).toEqual({
    ann: { icsCalendars: [feed('a')] },
  })
})
