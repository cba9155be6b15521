/*
 * Checks what filterInbox keeps and in which order, which tags tagsInUse reports and what
 * withNewTags adds to a selection. The table filters one shared inbox with a wide-open set of
 * filters, and a row overrides just the fields it names, so any missing id comes from that
 * override.
 */
import { expect, test } from 'vitest'
import type { Task } from '../../tasks'
import { filterInbox, type InboxFilters, tagsInUse, withNewTags } from './taskFilters'

/**
 * Four of these are absent from every expected list, whatever the filters: the one done with a
 * deadline, the archived one, the one with a bucket and hers.
 */
const inbox: Task[] = [
  { id: 'plain', title: 'Read' },
  { id: 'high', title: 'Call #Work', priority: 3 },
  { id: 'project', title: 'Draft', priority: 2, projectId: 'p1' },
  { id: 'of a deleted project', title: 'Sow', priority: 1, projectId: 'gone' },
  { id: 'done', title: 'Sweep', completed: true },
  { id: 'due and done', title: 'Tax', completed: true, deadline: '2026-03-11' },
  { id: 'archived', title: 'Old', archived: true },
  { id: 'bucket', title: 'Sail #sea', bucketId: 'b1' },
  { id: 'not mine', title: 'Hers', assignedUserSyncIds: ['her'] },
]

/**
 * 'gone' is not among the shown projects, so that task follows the switch for standalone tasks.
 */
const open: InboxFilters = {
  inboxPriorityFilter: 0,
  hideCompletedInbox: false,
  hideProjectTasksInbox: false,
  hideStandaloneTasksInbox: false,
  inboxTagFilter: [],
  inboxProjectFilter: [],
  goalsProjectsEnabled: true,
  shownProjectIds: new Set(['p1']),
  isVisibleForUser: task => !task.assignedUserSyncIds?.includes('her'),
}

test.each<[string, Partial<InboxFilters>, string[]]>([
  ['nothing', {}, ['high', 'project', 'of a deleted project', 'plain', 'done']],
  ['a priority', { inboxPriorityFilter: 2 }, ['high', 'project']],
  ['done tasks', { hideCompletedInbox: true }, ['high', 'project', 'of a deleted project', 'plain']],
  ['project tasks', { hideProjectTasksInbox: true }, ['high', 'of a deleted project', 'plain', 'done']],
  ['standalone tasks', { hideStandaloneTasksInbox: true }, ['project']],
  ['other projects', { inboxProjectFilter: ['p1'], hideProjectTasksInbox: true }, ['project']],
  [
    'projects, while they are off',
    { inboxProjectFilter: ['p1'], goalsProjectsEnabled: false },
    ['high', 'project', 'of a deleted project', 'plain', 'done'],
  ],
  ['other tags', { inboxTagFilter: ['work'] }, ['high']],
])('the inbox without %s', (_, filters, ids) => {
  // The order counts too: 'done' has the same priority as 'plain' but comes last.
  expect(filterInbox(inbox, { ...open, ...filters }).map(task => task.id)).toEqual(ids)
})

test('tags of the bucket list are in use, but not offered as a filter', () => {
  const tasks = [
    { id: 1, title: 'Plan #zoo' },
    { id: 2, title: 'Feast #holiday', imported: true },
  ]
  expect(tagsInUse({ tasks, unscheduledTasks: inbox, recurringTasks: [] })).toEqual({
    allTags: ['sea', 'work', 'zoo'],
    filterableTags: ['work', 'zoo'],
  })
})

test('only tags that come into use join the selection', () => {
  // 'work' was known and not selected, so it stays hidden; 'garden' is neither and is appended.
  expect(withNewTags(['home'], ['home', 'work'], ['garden', 'home', 'work'])).toEqual(['home', 'garden'])
})
