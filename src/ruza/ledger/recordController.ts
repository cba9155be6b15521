import type { RuzaRecord } from '../records'
import type { RuzaRecordStore, WriteTexts } from './recordStore'
import { joinLists, type LedgerWrite, pickStored, withCopies } from './writes'

interface RuzaRecordState {
  /** Absent until they are first read. */
  records?: RuzaRecord[]
  loaded: boolean
  writable?: boolean
  /** The database did not open: only what was done since then is known. */
  lacksPast?: boolean
  /** The last failure of the store. */
  error: string | null
  /** What the store has refused. It is tried again. */
  waiting: RuzaRecord[]
}

export type RuzaWriteResult =
  | { ok: true; value: RuzaRecord[] }
  /** `held`: it is written as soon as the store takes it. */
  | { ok: false; error: string; held?: true }

const firstRetryMs = 2000
const lastRetryMs = 60_000

/** The ledger as this window knows it, and all that is still to be written. */
export function createRuzaRecordController(store: RuzaRecordStore) {
  let state: RuzaRecordState = { loaded: false, error: null, waiting: [] }
  const listeners = new Set<() => void>()
  /** In the order in which they came. */
  let held: LedgerWrite[] = []
  let isKept = true
  const refused = new WeakSet<LedgerWrite>()
  let lastTurn: Promise<unknown> = Promise.resolve()
  let isRetrying = false
  let retries = 0

  function show(change: Partial<RuzaRecordState>) {
    state = { ...state, ...change }
    for (const listener of listeners) listener()
  }

  /** Each step finds what the one before it has made of the ledger. */
  function inTurn<T>(step: () => Promise<T>): Promise<T> {
    const turn = lastTurn.then(step)
    lastTurn = turn.catch(console.error)
    return turn
  }

  function fail(error: string, change: Partial<RuzaRecordState> = {}) {
    show({ ...change, error, waiting: held.map(({ record }) => record) })
    if (isRetrying) return
    isRetrying = true
    const wait = Math.min(lastRetryMs, firstRetryMs * 2 ** retries++)
    setTimeout(() => {
      isRetrying = false
      if (state.loaded) retryHeld()
      else load()
    }, wait)
  }

  function hold(writes: LedgerWrite[]) {
    held = [...held, ...writes]
    isKept = store.keep(held.map(({ record }) => record))
  }

  const known = () => state.records ?? []

  /** With what is still to be written: for whoever builds on the ledger, that has happened already. */
  const workingSet = () => {
    const copies = held.map(({ record }) => record)
    return state.records && copies.length > 0 ? withCopies(state.records, copies) : state.records
  }

  const retryHeld = () =>
    inTurn(async () => {
      if (!state.loaded || !state.writable || held.length === 0) return
      const batch = held
      const result = await store.update(batch)
      if (!result.ok) {
        // What another window writes until the next try is not looked at any more: the later change wins.
        for (const write of batch) delete write.replaces
        hold([])
        return fail(result.error)
      }
      const { copies, refused: ids } = result.value
      for (const write of batch) if (ids.includes(write.record.id)) refused.add(write)
      held = held.slice(batch.length)
      retries = 0
      show({ records: withCopies(known(), copies, pickStored), error: null, waiting: [] })
    })

  async function write(records: RuzaRecord[], replaced: RuzaRecord[] = []): Promise<RuzaWriteResult> {
    const own = records.map(record => ({ record, replaces: replaced.find(copy => copy?.id === record.id) }))
    hold(own)
    await retryHeld()
    if (own.some(write => held.includes(write))) return { ok: false, error: state.error ?? 'unknown', held: true }
    if (own.some(write => refused.has(write))) return { ok: false, error: 'recordChanged' }
    return { ok: true, value: known() }
  }

  /**
   * Writes Dos of this device. For an edited one, `replaced` holds the copy that was edited: when another window has
   * changed that meanwhile, nothing is written and the error is "recordChanged".
   */
  async function commit(records: RuzaRecord[], replaced?: RuzaRecord[]): Promise<RuzaWriteResult> {
    if (!state.loaded) return { ok: false, error: 'notLoaded' }
    return state.writable ? write(records, replaced) : { ok: false, error: 'readOnly' }
  }

  /** Takes Dos from another device. */
  async function applyRemote(records: RuzaRecord[]) {
    if (!state.loaded) {
      hold(records.map(record => ({ record })))
      return { ok: true, held: true }
    }
    if (!state.writable) {
      show({ records: withCopies(known(), records) })
      return { ok: true, written: false }
    }
    const result = await write(records)
    return result.ok ? { ok: true, written: true } : result
  }

  /** Replaces the whole ledger, together with the texts that `write` writes. Answers whether that has happened. */
  const restore = (list: RuzaRecord[], write: WriteTexts) =>
    inTurn(async () => {
      const records = joinLists(list, [])
      const result = await store.restore(records, write)
      if (!result.ok) {
        show({ error: result.error })
      } else if (result.value) {
        held = []
        show({ records, loaded: true, writable: true, error: null })
      }
      return result
    })

  async function load(): Promise<RuzaRecordState> {
    await inTurn(async () => {
      const [result, writable] = await Promise.all([store.read(), store.writable()])
      if (!result.ok) return fail(result.error, { loaded: false, writable })
      const { list, unwritten, lacksPast } = result.value
      held = [...unwritten.map(record => ({ record })), ...held]
      show({ records: list, loaded: true, writable, lacksPast, error: null })
      if (writable) return
      show({ records: workingSet() })
      held = []
    })
    await retryHeld()
    return state
  }

  /** Keeps up with other windows. Returns the function that ends it. */
  const follow = () =>
    store.observe(copies => {
      if (copies) inTurn(async () => state.records && show({ records: withCopies(state.records, copies) }))
      else load()
    })

  return {
    get: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    load,
    follow,
    commit,
    applyRemote,
    restore,
    workingSet,
    /** Whether a reload would lose nothing. */
    isSafe: () => held.length === 0 || isKept,
  }
}
