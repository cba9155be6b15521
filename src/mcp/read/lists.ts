/*
 * Picks from the view what an assistant may list and cuts it down to plain records. Archived tasks
 * and those not visible for the user are left out of the inbox and the bucket list alike.
 */
import { areasInOrder } from '../../goals'
import { identityOf, presentUsers } from '../../household'
import { type BucketId, isMainInboxTask } from '../../tasks'
import type { McpParams } from '../protocol'
import type { McpView } from '../view'
import { inboxRecord } from './taskRecords'

// The inbox, the bucket list, and what writes name by its id.

export function listUnscheduled(view: McpView, { filter = {} }: McpParams['list_unscheduled']) {
  // Without a filter, completed tasks are included. A `scope` other than 'standalone' and
  // 'project' narrows nothing, so an unknown one acts like 'all'.
  const { scope = 'all', includeCompleted = true } = filter
  const items = view.unscheduledTasks.filter(
    task =>
      isMainInboxTask(task) &&
      !task.archived &&
      view.isVisibleForUser(task) &&
      !(scope === 'standalone' && task.projectId) &&
      !(scope === 'project' && !task.projectId) &&
      (includeCompleted || !task.completed),
  )
  return { items: items.map(inboxRecord) }
}

export const listUsers = ({ users }: McpView) => ({
  users: presentUsers(users).map(user => ({ id: identityOf(user), name: user.name ?? '' })),
})

export const listAreas = ({ areas }: McpView) => ({
  areas: areasInOrder(areas).map(({ id, name }) => ({ id, name })),
})

/**
 * Also the order in which the lists are told; an empty one still appears with its heading.
 */
const buckets: BucketId[] = ['b1', 'b2']

export const listBucketList = ({ unscheduledTasks, bucketConfig, isVisibleForUser }: McpView) => ({
  lists: buckets.map(id => ({
    id,
    heading: bucketConfig.headings[id],
    items: unscheduledTasks
      .filter(task => task.bucketId === id && !task.archived && isVisibleForUser(task))
      .map(task => {
        // Taken out so that they are missing from the record told here.
        const { priority, deadline, ...record } = inboxRecord(task)
        return { ...record, bucket_id: id }
      }),
  })),
})
