import { fromBase64, toBase64 } from '../../lib/base64'
import { rememberOwnSeq } from '../ownWrites'
import { engageVaultBrake, relaxVaultBrake, vaultPauseMs } from './brake'
import { recordVaultRequest } from './requestBudget'
import { refusalOf, VaultError } from './vaultError'
import { type VaultFetch, vaultFetch } from './vaultFetch'
import { trackEntityWrite } from './writeWatch'

// Speaks to the sync server. It keeps nothing and tries nothing again.

/** The name under which the server keeps the planner's rows. */
export const plannerApp = 'tolvane'

/** A row as the server lists it. */
export interface VaultRow {
  entityId: string
  seq: number
  /** Empty when the row was deleted. */
  envelope: string
  deleted: boolean
  deletedAt: string | null
}

export interface WrittenRow {
  entityId: string
  envelope: string
  createdAt: number
  /** Leaves a living row as it is. */
  insertOnly?: true
  /** Leaves it as it is when somebody has written it after this number of the sequence. */
  seen?: number
}

/** No number when nothing had to be written. */
interface Written {
  maxSeq?: number
  /** The ids of rows that others have written meanwhile. */
  missed?: string[]
}

interface OutgoingIntent {
  eventId: string
  envelope: string
  expiresAt: string
}

interface IncomingIntent extends OutgoingIntent {
  seq: number
  serverMtime: string
}

interface Page<Row> {
  rows: Row[]
  hasMore: boolean
}

type Bytes = Uint8Array<ArrayBuffer>

export interface VaultClient {
  /** Writes all rows or none, but for those that have to stay as they are. */
  batch(app: string, written: { accountId: string; rows: WrittenRow[] }): Promise<Written>
  /** Rows after a number of the sequence, deleted and reserved ones too. */
  list(app: string, from: { accountId: string; since: number }): Promise<Page<VaultRow>>
  getRow(app: string, entityId: string, accountId: string): Promise<VaultRow | null>
  /** Null when there never was such a row. `seen`: as in a write. */
  deleteRow(
    app: string,
    entityId: string,
    accountId: string,
    when?: { deletedAt?: number; seen?: number },
  ): Promise<{ seq: number; missed?: true } | null>
  device(app: string, progress: { accountId: string; deviceId: string; lastSeenSeq: number }): Promise<void>
  getSalt(accountId: string): Promise<Bytes | null>
  /** Answers the salt that the server keeps: the first that it got. */
  putSalt(accountId: string, salt: Bytes): Promise<Bytes>
  intentsBatch(accountId: string, events: OutgoingIntent[]): Promise<{ maxSeq?: number }>
  intentsList(accountId: string, from?: { since?: number; limit?: number }): Promise<Page<IncomingIntent>>
}

interface Options {
  vaultUrl: string
  vaultToken: string
  fetchImpl?: VaultFetch
  /** False neither waits while requests are paused, nor pauses them. */
  brake?: boolean
}

/** What each operation is called in messages. */
const wordings = {
  batch: 'batch upsert',
  list: 'list',
  getRow: 'get row',
  deleteRow: 'delete row',
  device: 'device cursor',
  getSalt: 'get salt',
  putSalt: 'put salt',
  intentsBatch: 'intents batch',
  intentsList: 'intents list',
} satisfies Record<keyof VaultClient, string>

interface Call {
  query?: Record<string, string | number | undefined>
  body?: object
}

/** Ids may hold any character. */
const pathOf = (...pieces: string[]) => pieces.map(piece => `/${encodeURIComponent(piece)}`).join('')

function addressOf(base: string, path: string, query: Call['query'] = {}): string {
  const given = Object.entries(query).filter(([, value]) => value !== undefined)
  const text = new URLSearchParams(given.map(([name, value]) => [name, String(value)])).toString()
  return `${base}${path}${text && `?${text}`}`
}

function checkPause(): void {
  const retryInMs = vaultPauseMs()
  if (retryInMs === 0) return
  const message = `vault requests are paused: rate-limited by the server, retry in ~${Math.ceil(retryInMs / 1000)}s`
  throw new VaultError('RATE_LIMITED', message, { status: 429, retryInMs })
}

const isMissing = (error: unknown) => error instanceof VaultError && error.status === 404

export function createVaultClient({
  vaultUrl,
  vaultToken,
  fetchImpl = vaultFetch,
  brake = true,
}: Options): VaultClient {
  if (!vaultUrl.trim()) throw new Error('createVaultClient: vaultUrl is required')
  if (!vaultToken.trim()) throw new Error('createVaultClient: vaultToken is required')
  const base = vaultUrl.trim().replace(/\/+$/, '')

  async function ask<Answer>(
    operation: keyof VaultClient,
    accountId: string,
    method: string,
    path: string,
    { query, body }: Call = {},
  ): Promise<Answer> {
    const wording = wordings[operation]
    if (!accountId.trim()) {
      throw new VaultError('ACCOUNT_ID_REQUIRED', `${wording}: accountId is required but was missing or empty.`)
    }
    if (brake) checkPause()
    recordVaultRequest(operation)
    const response = await fetchImpl(addressOf(base, path, query), {
      method,
      headers: { Authorization: `Bearer ${vaultToken}`, ...(body && { 'Content-Type': 'application/json' }) },
      body: body && JSON.stringify(body),
    })
    if (response.ok) {
      if (brake) relaxVaultBrake()
      return (await response.json()) as Answer
    }
    const refusal = refusalOf(wording, response.status, await response.json().catch(() => null))
    if (brake && refusal.status === 429 && !refusal.quota) engageVaultBrake(operation)
    throw refusal
  }

  /** Null when the server has no such thing. */
  async function askFor<Answer>(...request: Parameters<typeof ask>): Promise<Answer | null> {
    try {
      return await ask<Answer>(...request)
    } catch (error) {
      if (isMissing(error)) return null
      throw error
    }
  }

  return {
    async batch(app, { accountId, rows }) {
      for (const { entityId, envelope } of rows) trackEntityWrite(entityId, envelope)
      const body = { accountId, rows }
      const answer = await ask<Written>('batch', accountId, 'POST', pathOf('sync', app, 'batch'), { body })
      rememberOwnSeq(answer.maxSeq)
      return answer
    },
    list: (app, { accountId, since }) =>
      ask('list', accountId, 'GET', pathOf('sync', app, 'list'), { query: { accountId, since } }),
    getRow: (app, entityId, accountId) =>
      askFor('getRow', accountId, 'GET', pathOf('sync', app, entityId), { query: { accountId } }),
    async deleteRow(app, entityId, accountId, { deletedAt, seen } = {}) {
      trackEntityWrite(entityId)
      const query = { accountId, deletedAt, seen }
      const path = pathOf('sync', app, entityId)
      const answer = await askFor<{ seq: number; missed?: true }>('deleteRow', accountId, 'DELETE', path, { query })
      if (!answer?.missed) rememberOwnSeq(answer?.seq)
      return answer
    },
    device: (app, body) => ask('device', body.accountId, 'POST', pathOf('sync', app, 'device'), { body }),
    async getSalt(accountId) {
      const answer = await askFor<{ salt?: string }>('getSalt', accountId, 'GET', pathOf('salt', accountId))
      return answer?.salt ? fromBase64(answer.salt) : null
    },
    async putSalt(accountId, salt) {
      const body = { salt: toBase64(salt) }
      const answer = await ask<{ salt?: string }>('putSalt', accountId, 'PUT', pathOf('salt', accountId), { body })
      return answer.salt ? fromBase64(answer.salt) : salt
    },
    intentsBatch: (accountId, events) =>
      ask('intentsBatch', accountId, 'POST', '/intents/batch', { body: { accountId, events } }),
    intentsList: (accountId, { since = 0, limit } = {}) =>
      ask('intentsList', accountId, 'GET', '/intents/list', { query: { accountId, since, limit } }),
  }
}
