import { expect, it } from 'vitest'
import type { StoredTexts } from './backupMembers'
import { automaticDocument, exportDocument } from './exportBackup'

const now = new Date('2026-03-11T09:30:00Z')

const secrets: StoredTexts = {
  'dar-adarave-cloud-sync-config': '{"username":"ann","appPassword":"s3cret"}',
  'dar-adarave-auto-backup-config': '{"remote":{"username":"ann","appPassword":"s3cret"}}',
  'dar-adarave-task-calendar-auth': '{"username":"ann","appPassword":"s3cret","caldavBaseUrl":""}',
  'dar-adarave-ics-calendars': '[{"id":"work","url":"https://work.example","username":"ann","password":"s3cret"}]',
  'dar-adarave-ai-config': '{"provider":"openai","apiKey":"s3cret"}',
  'dar-adarave-calendar-url-auth': '{"username":"ann","password":"s3cret"}',
  'dar-adarave-trmnl-config': '{"enabled":true,"apiKey":"s3cret"}',
  'dar-adarave-calendar-config-by-user':
    '{"u1":{"auth":{"appPassword":"s3cret"},"icsCalendars":[{"password":"s3cret"}]}}',
  'dar-adarave-odd-records': '{"icsCalendars":{"password":"s3cret"}}\n{"dar-adarave-tasks":{"title":5}}',
  // Nobody can say what is in these.
  'dar-adarave-reminder-settings': '{"password":"s3cret"',
  'dar-adarave-cloud-sync-config-unreadable': '{"appPassword":"s3cret"',
}

it('lets no password leave the device', () => {
  const shared = [
    exportDocument({ texts: secrets, now }),
    automaticDocument({ texts: secrets, now, place: 'folder' }),
    automaticDocument({ texts: secrets, now, place: 'remote' }),
  ]
  for (const document of shared) {
    expect(JSON.stringify(document)).not.toContain('s3cret')
    expect(document.data).toMatchObject({
      cloudSyncConfig: { username: 'ann' },
      icsCalendars: [{ id: 'work', url: 'https://work.example', username: 'ann' }],
      deviceSettings: { 'dar-adarave-odd-records': '{"icsCalendars":{}}\n{"dar-adarave-tasks":{"title":5}}' },
    })
  }
  const own = automaticDocument({ texts: secrets, now, place: 'local' })
  expect(own.data).toMatchObject({ cloudSyncConfig: { appPassword: 's3cret' }, aiConfig: { apiKey: 's3cret' } })
})

it.each([
  ['https://ann:s3cret@dav.example/a', 'https://dav.example/a'],
  ['http:/ann:s"3\\cret@dav.example', 'http:/dav.example'],
  ['https://dav.example/ann@home.example', 'https://dav.example/ann@home.example'],
  ['https://dav.example?of=ann@home.example', 'https://dav.example?of=ann@home.example'],
  ['https://a.example, ask ann@b.example', 'https://a.example, ask ann@b.example'],
  ['ann@home.example', 'ann@home.example'],
])('carries of %s no login', (address, shared) => {
  const texts = {
    'dar-adarave-cloud-sync-config': JSON.stringify({ webdavUrl: address }),
    'dar-adarave-ai-config': JSON.stringify({ accounts: { custom: { baseUrl: address } } }),
    'dar-adarave-trmnl-config': JSON.stringify({ webhookUrl: address }),
    'dar-adarave-sync-url': address,
  }
  expect(exportDocument({ texts, now }).data).toMatchObject({
    cloudSyncConfig: { webdavUrl: shared },
    aiConfig: { accounts: { custom: { baseUrl: shared } } },
    deviceSettings: { 'dar-adarave-trmnl-config': JSON.stringify({ webhookUrl: shared }) },
    syncUrl: shared,
  })
})

it('takes an app password with blanks for one where a server is named, and a sentence for one elsewhere', () => {
  const sentence = 'https://cloud.example:8443 ask bob@x.example'
  const config = { webdavUrl: 'https://ann:abcd efgh ijkl@dav.example/a', hint: sentence }
  const texts = { 'dar-adarave-cloud-sync-config': JSON.stringify(config) }
  expect(exportDocument({ texts, now }).data.cloudSyncConfig).toEqual({
    webdavUrl: 'https://dav.example/a',
    hint: sentence,
  })
})

it('is done at once with a long value that names many addresses itself', () => {
  const config = JSON.stringify({ seen: JSON.stringify(Array(20_000).fill('https://a.example')) })
  const { data } = exportDocument({ texts: { 'dar-adarave-trmnl-config': config }, now })
  expect(data.deviceSettings).toEqual({ 'dar-adarave-trmnl-config': config })
})

it('carries diaries, journals and settings, and nothing that only this device may know', () => {
  const travels = {
    'dar-adarave-daily-notes': '{"2026-03-11":{"text":"Rain"}}',
    'hush-journal-meta': '{}',
    'hush-theme': '"dark"',
    welcomeDismissed: 'true',
    'dar-adarave-home-timezone': 'Europe/Berlin',
  }
  const stays = {
    'dar-adarave-last-write': '0.5',
    'dar-adarave-auto-backup-local-last': '2026-03-10',
    'dar-adarave-darkmode': 'true',
    'tolvane-users': '[]',
    'tl-follow-up-tag': 'next',
    'hush-planner-account-owner': 'ann',
    'hush-before-import': '{}',
  }
  const { data } = exportDocument({ texts: { ...travels, ...stays }, now, ruza: [{ id: 'do:1' }] })
  expect(data).toMatchObject({ darkMode: true, ruzaRecords: [{ id: 'do:1' }], weatherTempUnit: 'fahrenheit' })
  expect(data.deviceSettings).toEqual(travels)
  expect(Object.keys(data).at(-1)).toBe('deviceSettings')
  expect(exportDocument({ texts: {}, now }).data).not.toHaveProperty('ruzaRecords')
})

it('keeps the raw text of a list that nobody can read', () => {
  const texts = {
    'dar-adarave-tasks': '[{"id":1,"tit',
    'dar-adarave-habits': '{}',
    'dar-adarave-habits-unreadable': '[',
  }
  const { data } = exportDocument({ texts, now })
  expect(data).toMatchObject({ tasks: [], habits: [] })
  expect(data.deviceSettings).toEqual({
    'dar-adarave-tasks-unreadable': '[{"id":1,"tit',
    'dar-adarave-habits-unreadable': '[\n\n{}',
  })
})
