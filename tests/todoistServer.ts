import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from '@playwright/test'

// Answers as Todoist does, and fails at will.

const lists = ['items', 'projects', 'labels'] as const
type List = (typeof lists)[number]
type TodoistRecord = Record<string, unknown> & { id: string }

const newItem = {
  content: '',
  description: '',
  priority: 1,
  project_id: 'inbox',
  parent_id: null,
  labels: [],
  responsible_uid: null,
  ...{ due: null, deadline: null, duration: null, checked: false, is_deleted: false, completed_at: null },
}
const newGroup = { name: '', parent_id: null, is_deleted: false, is_archived: false }

interface Due {
  date: string
  is_recurring?: boolean
  /** In words, such as "every week". */
  string?: string
}

/**
 * A bare date is parsed as UTC, so adding whole days of 86,400,000 ms can't slip at a change to
 * summer time. The time is split off and put back untouched: "every week" takes
 * 2026-03-11T14:00:00 to 2026-03-18T14:00:00, and other wordings move it by one day.
 */
function nextDue(due: Due): Due {
  const [day = '', time] = due.date.split('T')
  const next = new Date(Date.parse(day) + (due.string === 'every week' ? 7 : 1) * 86_400_000).toISOString().slice(0, 10)
  return { ...due, date: time ? `${next}T${time}` : next }
}

interface Command {
  uuid: string
  type: string
  args: { id: string }
}

/** What one user has there; `now` is the service's own clock. */
export function todoistAccount(now = () => new Date()) {
  const user = { id: '7001', full_name: 'Ann Example', tz_info: { timezone: 'Europe/Berlin' } }
  const kept = { items: new Map(), projects: new Map(), labels: new Map() } as Record<
    List,
    Map<string, { record: TodoistRecord; version: number }>
  >
  // Holds the uuids of commands that succeeded. Without it, a repeated close of a recurring item
  // would move its date a second time.
  const done = new Set<string>()
  /** Ids of items that nobody may close. */
  const refused = new Set<string>()
  /** Each command that came, with those that came again. */
  const sent: Command[] = []
  let version = 0

  const read = (list: List, id: string) => kept[list].get(id)?.record
  function change(list: List, id: string, changes: Record<string, unknown>) {
    // Later spreads win: defaults, then what is stored, then the changes. The id comes last so
    // that changes can't replace it.
    const record = { ...(list === 'items' ? newItem : newGroup), ...read(list, id), ...changes, id }
    kept[list].set(id, { record, version: ++version })
  }

  // A recurring item moves to its next date and stays open, and its children are left alone. Any
  // other item is checked, then its open children are closed in the same way, level by level.
  // Children that are already checked keep their time of completion.
  function close(id: string) {
    const due = read('items', id)?.due as Due | null
    if (due?.is_recurring) return change('items', id, { due: nextDue(due) })
    change('items', id, { checked: true, completed_at: now().toISOString() })
    for (const { record } of [...kept.items.values()]) if (record.parent_id === id && !record.checked) close(record.id)
  }

  // A uuid is noted after success alone, so a refused command can be sent again under the same
  // uuid and still run. Closing an item that is already checked counts as success and raises no
  // version.
  function execute({ uuid, type, args: { id } }: Command) {
    if (done.has(uuid)) return 'ok'
    const item = read('items', id)
    if (type !== 'item_close' || !item || item.is_deleted || refused.has(id))
      return { error_tag: 'ITEM_NOT_FOUND', error_code: 22, error: 'Item not found', http_code: 404 }
    if (!item.checked) close(id)
    done.add(uuid)
    return 'ok'
  }

  /** Whoever has nothing yet gets what is open, else what has changed since. */
  const news = (list: List, cursor: string) =>
    [...kept[list].values()]
      .filter(({ record, version }) =>
        cursor === '*' ? !record.is_deleted && !record.checked : version > Number(cursor),
      )
      .map(({ record }) => record)

  return {
    user,
    refused,
    sent,
    close,
    item: (id: string) => read('items', id),
    setItem: (id: string, changes: Record<string, unknown>) => change('items', id, changes),
    setProject: (id: string, changes: Record<string, unknown>) => change('projects', id, changes),
    setLabel: (name: string, changes: Record<string, unknown> = {}) => change('labels', name, { name, ...changes }),
    /** Takes the fields of a request's form. */
    answer(fields: Record<string, string>) {
      const commands: Command[] = JSON.parse(fields.commands ?? '[]')
      // Recorded before anything runs, so refused and repeated commands are in the list too.
      sent.push(...commands)
      // Commands must run before the lists and the version are read, so that the answer shows
      // their effect. With the version at 8, closing one plain item without children raises it to
      // 9: a request with token 8 gets that item back, along with token 9.
      const results = commands.map(command => [command.uuid, execute(command)])
      const cursor = fields.sync_token ?? '*'
      const types: string[] = JSON.parse(fields.resource_types ?? '[]')
      return {
        sync_token: String(version),
        full_sync: cursor === '*',
        sync_status: Object.fromEntries(results),
        ...Object.fromEntries(lists.filter(list => types.includes(list)).map(list => [list, news(list, cursor)])),
        ...(cursor === '*' && types.includes('user') && { user }),
      }
    },
  }
}
export type TodoistAccount = ReturnType<typeof todoistAccount>

/** A number is the status that comes instead of an answer. */
export type TodoistFault =
  number | 'cut before commands' | 'cut after commands' | 'web page' | 'missing list' | 'another user'

const anyOrigin = { 'Access-Control-Allow-Origin': '*' }

export async function startTodoistServer(now?: () => Date) {
  const account = todoistAccount(now)
  const state = {
    token: 'secret-token',
    fault: null as TodoistFault | null,
    /** What pages may read of a refusal for too many requests. */
    retryAfter: null as string | null,
    /** The cursor of each request. */
    asked: [] as string[],
  }
  const server = createServer(async (request, response) => {
    const { method, url, headers } = request
    // The authorization header makes a browser ask for permission first. That request has no form
    // and no token, so it has to be answered before the checks below.
    if (method === 'OPTIONS') {
      const allowed = { 'Access-Control-Allow-Methods': 'POST', 'Access-Control-Allow-Headers': 'authorization' }
      return response.writeHead(204, { ...anyOrigin, ...allowed }).end()
    }
    const body = (await request.setEncoding('utf8').toArray()).join('')
    const refuse = (status: number, more: Record<string, string> = {}) =>
      response.writeHead(status, { ...anyOrigin, ...more }).end('{}')
    const isForm = headers['content-type']?.startsWith('application/x-www-form-urlencoded')
    if (method !== 'POST' || url !== '/api/v1/sync' || !isForm) return refuse(400)
    const fields: Record<string, string> = Object.fromEntries(new URLSearchParams(body))
    // Noted before the fault and the token are looked at, so requests that get refused there are
    // counted as well.
    state.asked.push(fields.sync_token ?? '')
    const { fault, retryAfter } = state
    // Comes before the commands, so nothing is carried out. Scripts of another origin can't read
    // Retry-After unless it is exposed by name.
    if (typeof fault === 'number')
      return refuse(
        fault,
        retryAfter ? { 'Retry-After': retryAfter, 'Access-Control-Expose-Headers': 'Retry-After' } : undefined,
      )
    if (headers.authorization !== `Bearer ${state.token}`) return refuse(401)
    if (fault === 'cut before commands') return response.destroy()
    const answer: Record<string, unknown> = account.answer(fields)
    // By now the commands have run and the client never hears of it. If it sends them again with
    // the same uuids, the successful ones are answered with ok and not repeated.
    if (fault === 'cut after commands') return response.destroy()
    if (fault === 'missing list') delete answer.items
    if (fault === 'another user') answer.user = { ...account.user, id: '7002' }
    response.writeHead(200, { ...anyOrigin, 'Content-Type': 'application/json' })
    response.end(fault === 'web page' ? '<html>Please sign in</html>' : JSON.stringify(answer))
  })
  // Port 0 lets the system pick a free port, which can be read once the server is listening.
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  // Object.assign returns `state` itself, so setting `fault`, `token` or `retryAfter` on the
  // result changes what the handler reads at the next request.
  return Object.assign(state, account, {
    address,
    /** Before the page opens: what it asks of Todoist comes here, by the browser's rules for other origins. */
    answerFor: (page: Page) =>
      page.addInitScript(address => {
        const ask = window.fetch
        window.fetch = (asked, init) => ask(String(asked).replace('https://api.todoist.com', address), init)
      }, address),
    stop() {
      // close() by itself takes no new connections but leaves busy ones open, so those are ended
      // as well.
      server.close()
      server.closeAllConnections()
    },
  })
}
