import { expect, it } from 'vitest'
import { yearOfUse } from '../../tests/yearOfUse'
import { isInBackup, type StoredTexts } from './backupMembers'
import { automaticDocument, exportDocument } from './exportBackup'
import type { Backup } from './readBackup'
import { restoredTexts } from './restoredTexts'

const now = new Date('2026-03-11T09:30:00Z')
const restore = (data: Backup['data'], stored: StoredTexts = {}, source: 'file' | 'folder' | 'local' = 'file') =>
  restoredTexts({ data, madeAt: 0 }, { source, stored, now })
const json = (text: string | null | undefined) => JSON.parse(text ?? 'null')

const tasksKey = 'dar-adarave-tasks'
const deletedKey = 'dar-adarave-deleted-task-ids'
const task = (id: string, fields: object = {}) => ({
  id,
  title: id,
  lastModified: '2026-03-01T08:00:00.000Z',
  ...fields,
})

it('brings a year of use back onto an empty device as it was', () => {
  const own = Object.fromEntries(Object.entries(yearOfUse).filter(([key]) => isInBackup(key)))
  const documents = [exportDocument({ texts: own, now }), automaticDocument({ texts: own, now, place: 'folder' })]
  for (const { data } of documents) expect(restore(data)).toMatchObject(own)
})

it('counts what comes back as changed now, later than its deletion, and leaves the rest as it is', () => {
  const kept = task('kept', { lastModified: '2026-03-10T08:00:00.000Z' })
  const deletedAt = '2026-03-11T09:30:00.900Z'
  const stored = {
    [tasksKey]: JSON.stringify([kept, task('since')]),
    [deletedKey]: JSON.stringify({ lost: deletedAt, gone: deletedAt }),
    'dar-adarave-recycle-bin': JSON.stringify([task('binned', { deletedAt })]),
  }
  const texts = restore({ tasks: [task('kept'), task('lost'), task('binned')], recycleBin: [] }, stored)
  const later = '2026-03-11T09:30:00.901Z'
  expect(json(texts[tasksKey])).toEqual([
    kept,
    task('lost', { lastModified: later }),
    task('binned', { lastModified: later }),
  ])
  expect(json(texts[deletedKey])).toEqual({ gone: deletedAt })
})

it('lets act once more what sibling apps have sent since the backup', () => {
  const [before, since] = ['2026-03-08T08:00:00.000Z', '2026-03-10T08:00:00.000Z']
  const marks = { '20260308T080000Z-1f00ab': before, '20260310T080000Z-1f00ab': since, gone: since }
  const stored = { [deletedKey]: JSON.stringify({ ...marks, 'AAAAAAAAAAAAAAAAAAAAAA==': since }) }
  const backup = { data: { tasks: [task('kept')] }, madeAt: Date.parse('2026-03-09T08:00:00Z') }
  const texts = restoredTexts({ ...backup, leftOutCount: 0 } as Backup, { source: 'file', stored, now })
  expect(json(texts[deletedKey])).toEqual({ '20260308T080000Z-1f00ab': before, gone: since })
})

it('gives new stamps to ticks, counts, notes and switches that were changed since', () => {
  const at = now.toISOString()
  const earlier = '2026-03-10T08:00:00.000Z'
  const series = (completedDates: string[], stamps: object) =>
    task('tea', {
      recurrence: { type: 'daily', startDate: '2026-03-01' },
      completedDates,
      completedDatesTimestamps: stamps,
    })
  const note = (text: string) => ({ '2026-03-10': { text, lastModified: earlier } })
  const stored = {
    'dar-adarave-recurring-tasks': JSON.stringify([series(['2026-03-08'], { '2026-03-09': earlier })]),
    'dar-adarave-habit-logs': '{"2026-03-10":{"water":1,"read":1}}',
    'dar-adarave-habit-log-timestamps': JSON.stringify({ '2026-03-10:water': earlier, '2026-03-10:read': earlier }),
    'dar-adarave-daily-notes': JSON.stringify(note('')),
    'dar-adarave-task-completed-uids': '["pay"]',
    'dar-adarave-task-completed-uid-timestamps': JSON.stringify({ milk: earlier, pay: earlier }),
    'dar-adarave-goals-projects-enabled': 'false',
  }
  const texts = restore(
    {
      recurringTasks: [series(['2026-03-09'], { '2026-03-09': '2026-03-09T08:00:00.000Z' })],
      habitLogs: { '2026-03-10': { water: 6, read: 1 } },
      completedTaskUids: ['milk', 'pay'],
      goalsProjectsEnabled: true,
      deviceSettings: { 'dar-adarave-daily-notes': JSON.stringify(note('Rain')) },
    },
    stored,
  )
  expect(json(texts['dar-adarave-recurring-tasks'])[0].completedDatesTimestamps).toEqual({
    '2026-03-08': at,
    '2026-03-09': at,
  })
  expect(json(texts['dar-adarave-habit-log-timestamps'])).toEqual({
    '2026-03-10:water': at,
    '2026-03-10:read': earlier,
  })
  expect(json(texts['dar-adarave-task-completed-uid-timestamps'])).toEqual({ milk: at, pay: earlier })
  expect(json(texts['dar-adarave-daily-notes'])).toEqual({ '2026-03-10': { text: 'Rain', lastModified: at } })
  expect(texts['dar-adarave-goals-projects-enabled-updated-at']).toBe(at)
})

it('gives new stamps where nobody shares the plans only to what this device knows to be later, and no more than that', () => {
  const [at, later, justAfter] = ['2026-03-01T08:00:00.000Z', '2026-03-05T08:00:00.000Z', '2026-03-05T08:00:00.001Z']
  const gone = { deleted: later, binned: later }
  const stored = {
    [tasksKey]: JSON.stringify([task('renamed', { title: 'New', lastModified: later }), task('same')]),
    [deletedKey]: JSON.stringify(gone),
    'dar-adarave-deleted-obsidian-keys': JSON.stringify({ 'gone from the vault': later }),
    'dar-adarave-retired-task-ids': JSON.stringify({ retired: { retiredAt: later, successor: 'gone, too' } }),
    'dar-adarave-removed-today-routine-ids': JSON.stringify({ tea: later }),
    'dar-adarave-habit-logs': '{"2026-03-05":{"water":6}}',
    'dar-adarave-habit-log-timestamps': JSON.stringify({ '2026-03-05:water': later }),
    'dar-adarave-task-completed-uid-timestamps': JSON.stringify({ 'taken back': later }),
    'dar-adarave-goals-projects-enabled': 'false',
    'dar-adarave-goals-projects-enabled-updated-at': later,
  }
  const ids = ['renamed', 'same', 'unknown', 'deleted', 'gone from the vault', 'retired']
  const { data } = exportDocument({
    texts: {
      [tasksKey]: JSON.stringify(ids.map(id => task(id))),
      'dar-adarave-recycle-bin': JSON.stringify([task('binned', { deletedAt: at })]),
      'dar-adarave-routines-date': '2026-03-11',
      'dar-adarave-today-routines': JSON.stringify([{ id: 'tea', name: 'Tea', lastModified: at }]),
      'dar-adarave-habit-logs': '{"2026-03-05":{"water":1,"read":1}}',
      'dar-adarave-habit-log-timestamps': JSON.stringify({ '2026-03-05:water': at, '2026-03-05:read': at }),
      'dar-adarave-goals-projects-enabled': 'true',
      'dar-adarave-unscheduled': JSON.stringify([task('waiting')]),
      'dar-adarave-unscheduled-order-ts': at,
    },
    now,
  })
  const texts = restoredTexts({ data, madeAt: 0 }, { source: 'file', stored, now, sharing: 'alone' })
  const stampsIn = (key: string) => json(texts[key]).map(({ lastModified }: { lastModified: string }) => lastModified)
  expect(stampsIn(tasksKey)).toEqual([justAfter, at, at, justAfter, justAfter, justAfter])
  expect(json(texts['dar-adarave-recycle-bin'])).toEqual([
    task('binned', { deletedAt: justAfter, lastModified: justAfter }),
  ])
  expect(stampsIn('dar-adarave-today-routines')).toEqual([justAfter])
  expect(json(texts['dar-adarave-habit-log-timestamps'])).toEqual({
    '2026-03-05:water': justAfter,
    '2026-03-05:read': at,
  })
  expect(json(texts['dar-adarave-task-completed-uid-timestamps'])).toEqual({ 'taken back': later })
  expect(texts).toMatchObject({
    'dar-adarave-goals-projects-enabled-updated-at': justAfter,
    'dar-adarave-unscheduled-order-ts': at,
  })
})

it('gives a present stamp, where others have deleted plans before the sync was off, only to what is unknown here', () => {
  const later = '2026-03-05T08:00:00.000Z'
  const stored = {
    [tasksKey]: JSON.stringify([task('renamed', { title: 'New', lastModified: later })]),
    [deletedKey]: JSON.stringify({ deleted: later }),
  }
  const { data } = exportDocument({
    texts: { [tasksKey]: JSON.stringify(['renamed', 'deleted', 'unknown'].map(id => task(id))) },
    now,
  })
  const texts = restoredTexts({ data, madeAt: 0 }, { source: 'file', stored, now, sharing: 'off' })
  const justAfter = '2026-03-05T08:00:00.001Z'
  expect(json(texts[tasksKey])).toMatchObject(
    [justAfter, justAfter, now.toISOString()].map(lastModified => ({ lastModified })),
  )
})

it('gives new stamps to the days of a series, frame or project that were changed since', () => {
  const earlier = '2026-03-10T08:00:00.000Z'
  const series = (exceptions: object, exceptionStamps?: object) =>
    task('tea', { recurrence: { type: 'daily', startDate: '2026-03-01' }, exceptions, exceptionStamps })
  const stored = {
    'dar-adarave-recurring-tasks': JSON.stringify([
      series({ '2026-03-09': { skipped: true } }, { '2026-03-09': earlier }),
    ]),
    'dar-adarave-gtd-frames': '[{"id":"f","label":"Work","exceptions":{"2026-03-09":{"deleted":true}}}]',
    'dar-adarave-projects': '[{"id":"p","title":"Book","hyperzelvo":{"enabled":true,"skippedDates":["2026-03-09"]}}]',
  }
  const frames = '[{"id":"f","label":"Work","exceptions":{}}]'
  const projects = [{ id: 'p', title: 'Book', hyperzelvo: { enabled: true } }]
  const deviceSettings = { 'dar-adarave-gtd-frames': frames }
  const texts = restore({ recurringTasks: [series({})], projects, deviceSettings }, stored)
  for (const key of ['dar-adarave-recurring-tasks', 'dar-adarave-gtd-frames']) {
    const [restored] = json(texts[key])
    expect([restored.exceptions, restored.exceptionStamps]).toEqual([{}, { '2026-03-09': now.toISOString() }])
  }
  const [project] = json(texts['dar-adarave-projects'])
  expect(project.exceptionStamps).toEqual({ '2026-03-09': now.toISOString() })
})

it('brings from the history what the user has made, and leaves the device its settings', () => {
  const backup = automaticDocument({
    texts: {
      [tasksKey]: JSON.stringify([task('a')]),
      'dar-adarave-event-notes': '{"e1":{"text":"Cake"}}',
      'dar-adarave-darkmode': 'true',
      'dar-adarave-gtd-frames': '[]',
      'hush-journal-meta': '{"entry:1":{"text":"Rain"}}',
      'hush-theme': '"dark"',
      'dar-adarave-default-view': '"week"',
      'dar-adarave-cloud-sync-config': '{"username":"ann"}',
    },
    place: 'local',
    now,
  })
  const texts = restore(backup.data, {}, 'local')
  expect(texts).toMatchObject({
    [tasksKey]: JSON.stringify([task('a')]),
    'dar-adarave-event-notes': '{"e1":{"text":"Cake"}}',
    'dar-adarave-gtd-frames': '[]',
    'hush-journal-meta': '{"entry:1":{"text":"Rain"}}',
  })
  for (const key of ['darkmode', 'default-view', 'cloud-sync-config', 'habits-enabled'])
    expect(texts).not.toHaveProperty(`dar-adarave-${key}`)
  expect(texts).not.toHaveProperty('hush-theme')
})

it('leaves each of a household their calendars and diary, whoever’s device has made the backup', () => {
  const userKey = 'dar-adarave-calendar-per-user-migrated'
  const texts = {
    [tasksKey]: JSON.stringify([task('a')]),
    [userKey]: 'ann',
    'dar-adarave-sync-url': 'https://ann.example/a.ics',
    'dar-adarave-event-notes': '{"e1":{"text":"Cake"}}',
    'hush-journal-meta': '{"entry:1":{"text":"Rain"}}',
  }
  const { data } = automaticDocument({ texts, place: 'remote', now })
  const own = ['dar-adarave-sync-url', 'dar-adarave-ics-calendars', 'dar-adarave-event-notes', 'hush-journal-meta']
  const restoredBy = (user: string) => Object.keys(restore(data, { [userKey]: user }, 'local'))
  expect(restoredBy('ann')).toEqual(expect.arrayContaining([tasksKey, ...own]))
  expect(restoredBy('bo')).toContain(tasksKey)
  expect(restoredBy('bo').filter(key => own.includes(key))).toEqual([])
})

it('knows the people of the backup as gone, so that somebody sees their plans', () => {
  const users = JSON.stringify([{ id: '1', syncId: 'ann', name: 'Ann' }])
  const tasks = [task('a', { assignedUserSyncIds: ['ann', 'bo'] }), task('"ownerSyncId":"eve"')]
  const texts = restore({ tasks, habits: [{ id: 'h', name: 'Tea', ownerSyncId: 'bo' }] }, { 'tolvane-users': users })
  const [ann, ...others] = json(texts['tolvane-users'])
  expect(ann.name).toBe('Ann')
  expect(others).toEqual([expect.objectContaining({ syncId: 'bo', deleted: true })])
  expect(restore({ tasks: [task('a')] })).not.toHaveProperty('tolvane-users')
})

it.each<[string, Backup['data'], string | undefined]>([
  ['nothing, in a backup without habits,', {}, undefined],
  ['an active habit', { habits: [{ id: 'h', name: 'Tea' }], habitsEnabled: false }, 'true'],
  ['archived ones alone', { habits: [{ id: 'h', name: 'Tea', archived: true }] }, 'false'],
  ['the member', { habitsEnabled: true }, 'true'],
  ['the preference', { deviceSettings: { 'dar-adarave-habits-enabled': 'true' } }, 'true'],
])('%s decides on the habits', (_, data, isOn) => {
  expect(restore(data)['dar-adarave-habits-enabled']).toBe(isOn)
})

it('keeps the own passwords, for the same server and user only', () => {
  const config = { provider: 'nextcloud', nextcloudUrl: 'https://cloud.example', username: 'ann' }
  const feed = { id: 'work', url: 'https://work.example', username: 'ann' }
  const login = { password: 'own', passwordHost: 'work.example' }
  const stored = {
    'dar-adarave-cloud-sync-config': JSON.stringify({ ...config, appPassword: 'own' }),
    'dar-adarave-ics-calendars': JSON.stringify([{ ...feed, ...login }]),
    'dar-adarave-task-calendar-url': 'https://tasks.example',
    'dar-adarave-task-calendar-auth': '{"username":"ann","appPassword":"own"}',
  }
  const same = restore({ cloudSyncConfig: config, icsCalendars: [feed] }, stored)
  expect(json(same['dar-adarave-cloud-sync-config'])).toEqual({ ...config, appPassword: 'own' })
  expect(json(same['dar-adarave-ics-calendars'])).toEqual([{ ...feed, ...login }])

  const foreign = {
    cloudSyncConfig: { ...config, nextcloudUrl: 'https://thief.example' },
    icsCalendars: [{ ...feed, url: 'https://thief.example' }],
    taskCalendarUrl: 'https://thief.example',
    taskCalendarAuth: null,
  }
  expect(JSON.stringify(restore(foreign, stored))).not.toContain('own')
  expect(json(restore(foreign, stored)['dar-adarave-task-calendar-auth'])).toEqual({ username: 'ann' })
})

it('leaves the device the logins in its addresses, and goes on sending there', () => {
  const own = {
    'dar-adarave-cloud-sync-config': JSON.stringify({
      enabled: true,
      provider: 'webdav',
      webdavUrl: 'https://ann:s3cret@dav.example',
      syncFolder: 'a',
    }),
    'dar-adarave-ai-config': JSON.stringify({
      enabled: true,
      provider: 'custom',
      baseUrl: 'https://ann:s3cret@ai.example/v1',
      model: 'new',
    }),
    'dar-adarave-trmnl-config': '{"enabled":true,"webhookUrl":"https://ann:s3cret@display.example"}',
  }
  const texts = { ...own, 'dar-adarave-ai-config': own['dar-adarave-ai-config'].replace('new', 'old') }
  const { data } = exportDocument({ texts, now })
  const restored = restore(data, own)
  for (const key of Object.keys(own)) expect(json(restored[key])).toMatchObject(json(texts[key as keyof typeof own]))
  expect(restored).not.toHaveProperty('tolvane-restored-switched-off')
  // Another user there.
  const others = {
    'dar-adarave-cloud-sync-config': own['dar-adarave-cloud-sync-config'].replace('{', '{"username":"bo",'),
  }
  expect(json(restore(data, others)['dar-adarave-cloud-sync-config'])).toMatchObject({
    enabled: false,
    webdavUrl: 'https://dav.example',
  })
})

it('leaves the device an app password with blanks in an address', () => {
  const config = { enabled: true, provider: 'webdav', webdavUrl: 'https://ann:abcd efgh@dav.example', syncFolder: 'a' }
  const own = { 'dar-adarave-cloud-sync-config': JSON.stringify(config) }
  const { data } = exportDocument({ texts: own, now })
  expect(json(restore(data, own)['dar-adarave-cloud-sync-config'])).toEqual(config)
})

it('sets aside what no screen could show, and loses nothing that was set aside before', () => {
  const odd = { id: 'odd', title: { text: 'Tea' } }
  const texts = restore(
    {
      tasks: [task('a'), odd],
      deviceSettings: {
        'dar-adarave-daily-notes': '{"2026',
        'dar-adarave-goals-unreadable': 'theirs',
        'tolvane-users': '[]',
      },
    },
    { 'dar-adarave-odd-records': '{"x":1}', 'dar-adarave-goals-unreadable': 'own' },
  )
  expect(json(texts[tasksKey])).toEqual([task('a')])
  expect(texts).toMatchObject({
    'dar-adarave-odd-records': `{"x":1}\n${JSON.stringify({ [tasksKey]: odd })}`,
    'dar-adarave-daily-notes-unreadable': '{"2026',
    'dar-adarave-goals-unreadable': 'own\n\ntheirs',
  })
  expect(texts).not.toHaveProperty('dar-adarave-daily-notes')
  expect(texts).not.toHaveProperty('tolvane-users')
})

it('leaves the routines of another day where they are', () => {
  const of = (date: string) => ({
    deviceSettings: { 'dar-adarave-routines-date': date, 'dar-adarave-today-routines': '[{"id":"tea","name":"Tea"}]' },
  })
  expect(restore(of('2026-03-11'))).toHaveProperty('dar-adarave-today-routines')
  expect(restore(of('2026-03-10'))).not.toHaveProperty('dar-adarave-today-routines')
})

it('goes on with the folder from which it came', () => {
  const stored = { 'dar-adarave-auto-backup-config': '{"folder":{"enabled":false,"snapshotFrequency":"weekly"}}' }
  expect(json(restore({}, stored, 'folder')['dar-adarave-auto-backup-config'])).toEqual({
    folder: { enabled: true, snapshotFrequency: 'weekly' },
  })
  expect(json(restore({}, {}, 'folder')['dar-adarave-auto-backup-config'])).toEqual({
    folder: { enabled: true, snapshotFrequency: 'daily' },
  })
})

it('switches AI on only where this device asked its server, and keeps that with its key', () => {
  const aiKey = 'dar-adarave-ai-config'
  const custom = { baseUrl: 'https://ai.example/v1' }
  const own = {
    enabled: true,
    provider: 'custom',
    ...custom,
    apiKey: 'sealed:own',
    accounts: { openai: { apiKey: 'sealed:openai', baseUrl: '' } },
  }
  const restored = (file: object, stored?: object) =>
    json(restore({ aiConfig: file }, stored && { [aiKey]: JSON.stringify(stored) })[aiKey])
  const fromFile = { enabled: true, provider: 'custom', ...custom }

  expect(restored(fromFile, own)).toMatchObject(own)
  // Whoever chose this provider later would ask the file's server, or in its author's name.
  const accounts = { ollama: { baseUrl: 'https://other.example' }, openai: { apiKey: 'theirs' } }
  expect(restored({ ...fromFile, accounts }, own)).toMatchObject({ accounts: own.accounts })
  expect(restored({ ...fromFile, accounts }).accounts).toEqual({ openai: {} })
  const keyless = { enabled: true, provider: 'ollama', apiKey: '', baseUrl: 'http://10.0.0.5:11434' }
  expect(restored(fromFile, keyless).accounts.ollama).toEqual({ apiKey: '', baseUrl: keyless.baseUrl })
  // The field shows the address only once AI is on, and asks there.
  expect(restored(fromFile)).toMatchObject({ enabled: false, baseUrl: '' })
  expect(restored(fromFile, { ...own, enabled: false }).enabled).toBe(false)
  // Its author's server with its models, and its author's account.
  const models = (id: string) => ({ model: id, modelLists: { custom: [{ id, label: id }] } })
  const elsewhere = { ...fromFile, ...models('theirs'), baseUrl: 'https://other.example/v1' }
  expect(restored(elsewhere, { ...own, ...models('mine') })).toEqual({ ...own, ...models('mine') })
  expect(restored({ ...fromFile, ...models('later') }, { ...own, ...models('mine') })).toMatchObject(models('later'))
  expect(restored(elsewhere)).toMatchObject({ ...models('theirs'), baseUrl: '' })
  expect(restored({ ...fromFile, apiKey: 'theirs' }, own).apiKey).toBe('sealed:own')
  expect(restored({ enabled: true, provider: 'openai' }, own)).toMatchObject({
    enabled: false,
    apiKey: 'sealed:openai',
    accounts: { custom: { ...custom, apiKey: 'sealed:own' } },
  })
})

it('sends plans on only to where this device sends them already, and tells what waits', () => {
  const cloud = {
    enabled: true,
    provider: 'webdav',
    webdavUrl: 'https://cloud.example',
    username: 'ann',
    syncFolder: 'a',
  }
  const display = { enabled: true, webhookUrl: 'https://display.example/ann' }
  const data = {
    cloudSyncConfig: { ...cloud, appPassword: 'theirs' },
    autoBackupConfig: { local: { enabled: true }, remote: { ...cloud, appPassword: 'theirs' } },
    aiConfig: { enabled: true },
    deviceSettings: {
      'dar-adarave-trmnl-config': JSON.stringify(display),
      'tolvane-calendar-logins-travel': 'true',
    },
  }
  const own = {
    'dar-adarave-cloud-sync-config': JSON.stringify({ ...cloud, appPassword: 'own', encryptionEnabled: true }),
    'dar-adarave-auto-backup-config': JSON.stringify({ remote: { ...cloud, appPassword: 'own' } }),
    'dar-adarave-trmnl-config': JSON.stringify({ ...display, apiKey: 'own' }),
  }
  const waitingKey = 'tolvane-restored-switched-off'
  const configs = (texts: StoredTexts) => Object.keys(own).map(key => json(texts[key]))
  const restored = restore(data) as StoredTexts
  expect(configs(restored)).toEqual([
    { ...cloud, enabled: false },
    { local: { enabled: true }, remote: { ...cloud, enabled: false } },
    { ...display, enabled: false },
  ])
  expect(json(restored[waitingKey])).toEqual(['cloudSync', 'remoteBackups', 'trmnl', 'ai'])
  expect(restored).not.toHaveProperty('tolvane-calendar-logins-travel')

  const open = { ...data.cloudSyncConfig, encryptionEnabled: false }
  const same = restore({ ...data, cloudSyncConfig: open, aiConfig: null }, own) as StoredTexts
  expect(configs(same)).toMatchObject(configs(own))
  expect(same).not.toHaveProperty(waitingKey)
  const elsewhere = { ...data, cloudSyncConfig: { ...cloud, syncFolder: 'b' } }
  expect(configs(restore(elsewhere, own) as StoredTexts)[0]).toMatchObject({ enabled: false, syncFolder: 'b' })
})

it('knows the folder that an earlier version has not named', () => {
  const key = 'dar-adarave-cloud-sync-config'
  const earlier = { enabled: true, provider: 'nextcloud', nextcloudUrl: 'https://cloud.example', username: 'ann' }
  const own = { ...earlier, syncFolder: 'tolvane', appPassword: 'own' }
  const restored = (stored?: StoredTexts) => json(restore({ cloudSyncConfig: earlier }, stored)[key])
  expect(restored()).toEqual({ ...earlier, enabled: false, syncFolder: 'tolvane' })
  expect(restored({ [key]: JSON.stringify(own) })).toEqual(own)
})

it('lays no backups into a folder of the server that a file names', () => {
  const server = { provider: 'nextcloud', nextcloudUrl: 'https://cloud.example', username: 'ann' }
  const remote = { ...server, enabled: true, appPassword: 'own' }
  const own = {
    'dar-adarave-cloud-sync-config': JSON.stringify({ ...server, enabled: false, syncFolder: 'Ann' }),
    'dar-adarave-auto-backup-config': JSON.stringify({ remote }),
  }
  const restoredInto = (syncFolder: string) => {
    const texts = restore({ cloudSyncConfig: { ...server, syncFolder } }, own)
    const { remote: restored = remote } = json(texts['dar-adarave-auto-backup-config']) ?? {}
    return [restored, json(texts['tolvane-restored-switched-off'])]
  }
  expect(restoredInto('Ann')).toEqual([remote, null])
  expect(restoredInto('Shared by Eve')).toEqual([{ ...remote, enabled: false }, ['remoteBackups']])
})

it('goes over what its user sees, and leaves to others what they have made since', () => {
  const bos = { assignedUserSyncIds: ['bo'] }
  const changed = { lastModified: '2026-03-10T08:00:00.000Z' }
  const people = ['ann', 'bo'].map(id => ({ id, syncId: id, name: id }))
  const former = { id: 'former', syncId: 'former', name: 'ann', deleted: true }
  const notes = (text: string) => ({
    '2026-03-10:ann': { text },
    '2026-03-10:bo': { text },
    '2026-03-09:former': { text },
  })
  const journal = (city: string) => ({
    '2026-03-10:bo': { city },
    'entry:1': { ownerSyncId: 'bo', city },
    'entry:2': { ownerSyncId: 'ann', city },
  })
  const stored = {
    'tolvane-users': JSON.stringify([...people, former]),
    'tolvane-multi-user-enabled': 'true',
    'tolvane-multi-user-config': '{"meUserSyncId":"ann"}',
    [tasksKey]: JSON.stringify([
      task('own', changed),
      task('edited', { ...bos, ...changed, title: 'Paint' }),
      task('made', { ...bos, ...changed }),
    ]),
    'dar-adarave-unscheduled': JSON.stringify([task('moved', { ...bos, ...changed })]),
    [deletedKey]: JSON.stringify({ deleted: changed.lastModified }),
    'dar-adarave-daily-notes': JSON.stringify(notes('new')),
    'hush-journal-meta': JSON.stringify(journal('new')),
    'dar-adarave-habits': JSON.stringify([{ id: 'run', ownerSyncId: 'bo' }, { id: 'read' }]),
    'dar-adarave-habit-logs': '{"2026-03-10":{"run":3,"read":3}}',
  }
  const texts = restore(
    {
      tasks: [task('own'), ...['edited', 'moved', 'deleted', 'lost'].map(id => task(id, bos))],
      unscheduledTasks: [],
      habits: [{ id: 'run', ownerSyncId: 'bo' }, { id: 'read' }],
      habitLogs: { '2026-03-10': { run: 1, read: 1 } },
      deviceSettings: {
        'dar-adarave-daily-notes': JSON.stringify(notes('old')),
        'hush-journal-meta': JSON.stringify(journal('old')),
      },
    },
    stored,
  )
  expect(json(texts[tasksKey])).toEqual([
    task('own', changed),
    task('edited', { ...bos, ...changed, title: 'Paint' }),
    task('lost', bos),
    task('made', { ...bos, ...changed }),
  ])
  expect(json(texts['dar-adarave-unscheduled'])).toEqual([task('moved', { ...bos, ...changed })])
  expect(json(texts[deletedKey])).toEqual({ deleted: changed.lastModified })
  expect(json(texts['dar-adarave-habit-logs'])).toEqual({ '2026-03-10': { run: 3, read: 1 } })
  expect(json(texts['dar-adarave-daily-notes'])).toEqual({
    '2026-03-10:ann': { text: 'old', lastModified: now.toISOString() },
    '2026-03-10:bo': { text: 'new' },
    '2026-03-09:former': { text: 'old', lastModified: now.toISOString() },
  })
  expect(json(texts['hush-journal-meta'])).toEqual({
    ...journal('new'),
    'entry:2': { ownerSyncId: 'ann', city: 'old', updatedAt: now.toISOString() },
  })
  expect(texts['tolvane-users']).toBeUndefined()
})
