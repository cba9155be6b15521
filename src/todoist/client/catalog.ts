import { sameData } from '../../lib/canonicalJson'
import { isMap } from '../../lib/isMap'
import { type Kind, listOf, number, record, text } from '../../lib/recordKinds'
import { isLiveTodoistItem, isTodoistFlagSet } from '../rules/items'
import type { TodoistCatalog, TodoistFlag, TodoistUser } from '../todoistTypes'
import { TodoistError } from './todoistError'

// What this device keeps of the account. Todoist sends much more than the planner needs: only what is described here stays.

const id: Kind<string> = value => (typeof value === 'string' || typeof value === 'number' ? String(value) : undefined)
const flag: Kind<TodoistFlag> = value => (typeof value === 'boolean' || typeof value === 'number' ? value : undefined)

type Fields = Record<string, Kind<unknown>>

/**
 * Checks with record first, then copies just the named fields that are present. An absent field
 * stays absent instead of becoming undefined, which matters in the merge: a spread undefined would
 * overwrite a known value.
 */
function only(fields: Fields, needed: string[] = []): Kind<Record<string, unknown>> {
  const kind = record(fields, needed)
  return value => {
    const sound = kind(value)
    return (
      sound && Object.fromEntries(Object.keys(fields).flatMap(name => (name in sound ? [[name, sound[name]]] : [])))
    )
  }
}

const gone = { is_deleted: flag, is_archived: flag }

const kinds = {
  items: only(
    {
      id,
      content: text,
      description: text,
      priority: number,
      project_id: id,
      parent_id: id,
      labels: listOf(text),
      due: only({ date: text, datetime: text, is_recurring: flag }),
      deadline: only({ date: text }),
      duration: only({ amount: number, unit: text }),
      ...{ checked: flag, is_deleted: flag, completed_at: text, responsible_uid: id },
    },
    ['id'],
  ),
  projects: only({ id, name: text, parent_id: id, ...gone }, ['id']),
  labels: only({ id, name: text, ...gone }, ['id']),
}

const names = ['items', 'projects', 'labels'] as const

const userKind = record({ id, full_name: text, timezone: text, tz_info: record({ timezone: text }) }, ['id'])

function userIn(answer: Record<string, unknown>): TodoistUser | undefined {
  const user = userKind(answer.user)
  // An answer without a usable user gives undefined, and the merge then falls back on the user it
  // knows.
  if (!user?.id) return undefined
  const { full_name } = user
  const timezone = user.tz_info?.timezone ?? user.timezone
  return { id: user.id, ...(full_name && { full_name }), ...(timezone && { timezone }) }
}

/** Adds what an answer tells. Maps of which it says nothing new stay the same ones. */
export function mergeTodoistSyncResponse(previous: TodoistCatalog | null, answer: unknown): TodoistCatalog {
  const invalid = () => new TodoistError('invalidResponse')
  if (!isMap(answer) || typeof answer.sync_token !== 'string') throw invalid()
  const isWhole = isTodoistFlagSet(answer.full_sync)

  function merge(name: (typeof names)[number]): Record<string, unknown> {
    const records = (answer as Record<string, unknown>)[name]
    if (!Array.isArray(records)) throw invalid()
    // A whole answer forgets what it doesn't list; a partial one keeps it.
    const known = (isWhole ? null : previous?.[name]) ?? {}
    const news = records.flatMap(value => {
      const sound = kinds[name](value)
      if (!sound?.id) return []
      const key = String(sound.id)
      // Fields the answer leaves out survive: { content: 'A', priority: 2 } with news { content:
      // 'New' } gives { content: 'New', priority: 2 }. The hasOwn check keeps an id such as
      // "constructor" from finding something inherited.
      return [[key, { ...(Object.hasOwn(known, key) && known[key]), ...sound }] as const]
    })
    // For thousands of records, five times as quick as spreading them.
    return news.length > 0 || isWhole ? Object.fromEntries([...Object.entries(known), ...news]) : known
  }

  const told = userIn(answer)
  // An equal user keeps the previous object, and a missing one means no change.
  const user = sameData(told, previous?.user) ? previous?.user : (told ?? previous?.user)
  // The destructuring relies on the order of names.
  const [items, projects, labels] = names.map(merge)
  // Only reached without a user when neither this answer nor an earlier one told of one.
  if (!user) throw invalid()
  // Applies to whole answers too: another account's records never replace these under the same
  // catalog.
  if (previous && previous.user.id !== user.id) throw new TodoistError('accountChanged')
  return { cursor: answer.sync_token, user, items, projects, labels } as TodoistCatalog
}

/** The same records when all are kept. */
function recordsWhere<T extends { id: string }>(records: Record<string, T>, isKept: (record: T) => boolean) {
  const all = Object.values(records)
  const kept = all.filter(isKept)
  return kept.length < all.length ? Object.fromEntries(kept.map(record => [record.id, record])) : records
}

/** Without what is done or deleted, but for the items of tasks that are still there. */
export const pruneTodoistCatalog = (catalog: TodoistCatalog, kept: ReadonlySet<string>): TodoistCatalog => ({
  ...catalog,
  items: recordsWhere(catalog.items, item => isLiveTodoistItem(item) || kept.has(item.id)),
  projects: recordsWhere(catalog.projects, project => !isTodoistFlagSet(project.is_deleted)),
  labels: recordsWhere(catalog.labels, label => !isTodoistFlagSet(label.is_deleted)),
})
