import { i18n } from '../../core'
import { textToBase64 } from '../../lib/base64'
import { unseal } from '../../platform/secrets'
import { messageOf } from '../../platform/shellAnswers'
import { normalizeEtag, webdavRequest } from '../../sync'
import type { TaskCalendarAuth } from '../useCalendarSyncState'
import { isWholeCalendar } from '../wholeCalendar'
import { findTodoFile } from './findTodoFile'
import { rewriteTodo, type TodoChange } from './rewriteTodo'

// Ticks and reopens to-dos on their server.

export interface Completion extends Omit<TodoChange, 'now'> {
  uid: string
}

interface Version {
  text: string
  tag: string | null
}

/** What a tick has replaced, and by what. Until somebody else writes, taking it back leaves no trace. */
interface Tick {
  before: Version
  after: string
}

const ticks = new Map<string, Tick>()
/** By the address that the UID gives a to-do, the one at which it was found. */
const found = new Map<string, string>()
let lastTurn: Promise<unknown> = Promise.resolve()

async function write(auth: TaskCalendarAuth, { uid, date, completed }: Completion): Promise<string | undefined> {
  // The id may come from a stranger's invitation, and must not name another place.
  const name = encodeURIComponent(uid).replaceAll('%40', '@')
  const folder = `${auth.caldavBaseUrl.trim().replace(/\/+$/, '')}/`
  const named = `${folder}${name}.ics`
  let address = found.get(named) ?? named
  const password = (await unseal(auth.appPassword)) ?? ''
  const login = { 'X-WebDAV-Auth': `Basic ${textToBase64(`${auth.username}:${password}`)}` }
  async function put({ text, tag }: Version) {
    const headers = { ...login, 'Content-Type': 'text/calendar; charset=utf-8', ...(tag && { 'If-Match': tag }) }
    const { ok, status, etag } = await webdavRequest('PUT', address, headers, text)
    return { ok, status, tag: normalizeEtag(etag) }
  }

  const key = `${named} ${date}`
  const tick = ticks.get(key)
  ticks.delete(key)
  if (tick && !completed) {
    const { ok, tag } = await put({ text: tick.before.text, tag: tick.after })
    // An earlier tick can now be taken back, too.
    for (const earlier of ticks.values()) if (tag && earlier.after === tick.before.tag) earlier.after = tag
    if (ok) return undefined
  }

  let answer = await webdavRequest('GET', address, login)
  const otherName = answer.status === 404 && (await findTodoFile(folder, uid, login))
  if (otherName) {
    address = folder + otherName
    found.set(named, address)
    answer = await webdavRequest('GET', address, login)
  }
  if (!answer.ok || !isWholeCalendar(answer.text)) {
    console.error('CalDAV GET failed:', answer.status)
    return i18n.t('sync.taskFetchFailed', { status: answer.status })
  }
  const before = { text: answer.text, tag: normalizeEtag(answer.etag) }
  const text = rewriteTodo(before.text, { completed, date, now: new Date() })
  if (text === undefined) return undefined
  const { ok, status, tag } = await put({ text, tag: before.tag })
  if (!ok) {
    console.error('CalDAV PUT failed:', status)
    return i18n.t('sync.taskUpdateFailed', { status })
  }
  if (completed && tag) ticks.set(key, { before, after: tag })
  return undefined
}

/**
 * One after the other. Answers what went wrong, in words for the user. `onAnswer` hears of whatever the server has answered,
 * but of no broken line.
 */
export function syncTaskCompletionToCalDAV(
  auth: TaskCalendarAuth,
  completion: Completion,
  onAnswer = () => {},
): Promise<string | undefined> {
  const turn = lastTurn.then(async () => {
    const message = await write(auth, completion)
    onAnswer()
    return message
  })
  lastTurn = turn.catch(() => undefined)
  return turn.catch(error => {
    console.error('CalDAV completion sync error:', error)
    return i18n.t('sync.taskSyncError', { error: messageOf(error) })
  })
}
