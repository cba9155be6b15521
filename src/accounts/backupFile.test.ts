/*
 * Pins down what leaves a planner in a share file and what may come back in from a file. A fixed
 * time is passed to buildHushBackup, so its whole result can be compared, and its output, turned
 * into text, is what parseHushBackup gets to read. Planner parts are compared as stored texts, so
 * a change in spacing or field order fails here too.
 */
import { describe, expect, it } from 'vitest'
import { buildHushBackup, parseHushBackup } from './backupFile'

const now = new Date('2025-03-04T09:00:00Z')
const tasks = 'dar-adarave-tasks'
/**
 * The fields of more are spread last and override the head: { version: '1' } gives a file that is
 * right except for a version of the wrong type.
 */
const file = (payload: object, more: object = {}) => JSON.stringify({ ...buildHushBackup(payload, now), ...more })

describe('a share file', () => {
  it('holds plans, without the diary, imports, examples and the fields of other programs', () => {
    const own = { id: '1', title: 'Swim', date: '2025-03-04', projectId: 'p', notes: 'towel' }
    const foreign = {
      obsidianNotePath: 'a',
      icalUid: 'b',
      calendarName: 'c',
      assignedUserSyncIds: [],
      _deletedFrom: 'inbox',
    }
    const { payload, ...head } = buildHushBackup(
      {
        [tasks]: JSON.stringify([
          { ...own, ...foreign },
          { id: 2, imported: true },
          { id: 3, isExample: true },
        ]),
        'dar-adarave-goals': '[ {"id":"g"} ]',
        'dar-adarave-daily-notes': '{}',
        'hush-profile': '{}',
      },
      now,
      'share',
    )
    // The goals keep their inner spaces because a text without fields about people is passed on
    // unparsed, while tasks are parsed and written anew.
    expect(payload).toEqual({ [tasks]: JSON.stringify([own]), 'dar-adarave-goals': '[ {"id":"g"} ]' })
    expect(head).toEqual({
      format: 'hush-planner-backup',
      version: 1,
      kind: 'share',
      exportedAt: '2025-03-04T09:00:00.000Z',
    })
  })

  it('holds of a household what its user sees, as nobody’s', () => {
    const [ofAnn, ofBo] = ['ann', 'bo'].map(id => ({ id, assignedUserSyncIds: [id], ownerSyncId: id }))
    const lists = [tasks, 'dar-adarave-recurring-tasks', 'dar-adarave-habits', 'dar-adarave-projects']
    const payload = Object.fromEntries(lists.map(key => [key, JSON.stringify([ofAnn, ofBo])]))
    // The predicate reads ownerSyncId, so records must be filtered before the fields about people
    // are stripped.
    const shared = buildHushBackup(payload, now, 'share', ({ ownerSyncId }) => ownerSyncId === 'ann').payload
    expect(shared).toEqual(Object.fromEntries(lists.map(key => [key, '[{"id":"ann"}]'])))
  })
})

describe('parseHushBackup', () => {
  // The order of the checks counts: the first text is no JSON either, but its length is measured
  // before it is parsed.
  it.each([
    ['x'.repeat(32 * 1024 * 1024 + 1), '备份超过 32 MB，请先拆分文件。'],
    ['{', '这不是有效的 JSON 备份。'],
    ['null', '请选择 HUSH Duzaruz 导出的备份。'],
    [file({}, { version: '1' }), '请选择 HUSH Duzaruz 导出的备份。'],
    [file({ [tasks]: '{}' }), `备份中的 ${tasks} 类型不正确。`],
    [
      file({ [tasks]: `[{"id":1,"title":"a","deep":${'['.repeat(100_000)}${']'.repeat(100_000)}}]` }),
      '备份中有无法读取的记录。',
    ],
    [file({ 'ai-key': '"secret"' }), '备份没有可导入的数据。'],
  ])('refuses what it cannot import (%#)', (text, message) => {
    expect(() => parseHushBackup(text)).toThrow(message)
  })

  it('leaves out records that no screen could show, and keeps other texts exactly', () => {
    const shown = [
      { id: 1, title: 'Swim', notes: null, subtasks: [] },
      { id: 2, title: 'Read', name: 7 },
    ]
    // None of these has a text as its title, and in a task a name doesn't stand in for one.
    const broken = [{ id: 3 }, { id: 4, title: {} }, { id: 5, name: 'Read' }]
    const text = file({
      [tasks]: JSON.stringify([...shown, ...broken]),
      'dar-adarave-gtd-frames': '[ {"id":1,"label":"a"} ]',
    })
    const { payload, leftOutCount } = parseHushBackup(text)
    expect(leftOutCount).toBe(3)
    expect(payload).toEqual({
      [tasks]: JSON.stringify(shown),
      'dar-adarave-gtd-frames': '[ {"id":1,"label":"a"} ]',
    })
  })
})
