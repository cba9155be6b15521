import type { TextStore } from '../../platform/textStore'
import { isVaultSyncEnabled, VaultError } from '../../syncServer'
import { dailyNotePath } from '../../vaultText/grammar/datePatterns'
import { isDailyNote } from '../../vaultText/lines/noteLines'
import {
  type BridgeIntent,
  bridgeApp,
  bridgeRowGeneration,
  bridgeRowIds,
  type Observation,
  openBridgeRow,
  type PairingMeta,
  type VaultConfig,
} from '../../vaultText/rows/bridgeRows'
import {
  assessBridgeHeartbeat,
  type BridgeHeartbeat,
  deriveVaultPosture,
  type HeartbeatState,
  isPairingStale,
  parseBridgeHeartbeat,
  routesThroughBridge,
} from '../../vaultText/rows/heartbeat'
import { appFolder, heartbeatFile } from '../../vaultText/rows/pairingOffer'
import { readHeartbeatNative, readVaultAppFile } from '../access/appFiles'
import { readNote, type VaultAccess } from '../access/changeNote'
import type { NoteText } from '../access/phoneNotes'
import { writesOf } from '../pass/foldNotes'
import type { HeldAgreement } from '../pass/heldAgreement'
import { withSent, withUnsent } from '../pass/noteTexts'
import { isOtherVault } from '../pass/otherVault'
import type { PassPlanner } from '../pass/passPlanner'
import type { Agreement, NotesWay, NoteWrite, ReadNews } from '../pass/passTypes'
import { readUnseen } from '../unseenNotes'
import { addRecords, readSent, readWaiting, settleSent, type WaitingRecord } from '../waitingList'
import {
  type BridgeClient,
  type BridgeLine,
  bridgeClient,
  fetchBridgePairingMeta,
  openBridgeKeys,
  openBridgeLine,
} from './bridgeLine'
import { BridgeError, type BridgeTrouble, bridgeTroubleText } from './bridgeTrouble'
import { checkBridgeDelivery, type DeliveryState, intentRowId, readBridgeDeliveryState, sentIds } from './delivery'
import { createEditedTexts, observationNoteKey, observedNotes, scanOf } from './observations'
import { flushBridgeOutbox, sendIntents } from './outbox'
import { copiesKey, knownPairing, readStoredJson, sentKey } from './pairingMeta'
import { createPublisher, type Projection, type PublishedSettings, readBridgeConfig } from './publish'
import { createStream } from './stream'

// The vault as its plugin tells of it. While it does, or could on another device, the planner leaves the files alone.

export interface BridgeStatus {
  heartbeat: HeartbeatState
  /** In ms. */
  lastBeatMs: number | null
  meta: PairingMeta | null
  copies: Record<string, unknown>
  delivery: DeliveryState
}

interface BridgeParts {
  store: TextStore
  access(): VaultAccess | null
  settings(): PublishedSettings
  /** Once the vault has been told the settings. */
  onTold(): void
  /** Once edits that were sent wait again. */
  onReturned(): void
  /** What is not in the vault yet, as it will stand in the notes. */
  waiting(): WaitingRecord[]
  /** An edit as it is now; null when nobody needs it any more, undefined while that isn't known. */
  present(record: WaitingRecord): object | null | undefined
  /** In a household, whether it is this planner's own user. */
  isUser(userSyncId: string): boolean
}

/** So many notes are taken in at once: each time, the planner's lists are written anew. */
const portion = 250
const retryMs = 60_000

/** Those that only the plugin can make. */
export const isForPlugin = ({ type }: { type: string }) => /^project_note_(link|unlink|create)$/.test(type)

/** A note that is only to be made lies where this planner's settings say. */
const withFolder = (operation: object | null | undefined, { newNotesFolder }: PublishedSettings) =>
  operation && 'noteName' in operation ? { ...operation, newNotesFolder } : operation

const toldOf = ({ text, lastModified }: NoteText): Observation => ({
  ...{ kind: 'observation', path: '', content: text, mtime: lastModified, observedAt: lastModified },
})

export type Bridge = ReturnType<typeof createBridge>

export function createBridge({ store, access, settings, onTold, onReturned, waiting, present, isUser }: BridgeParts) {
  const stream = createStream(store)
  const editedText = createEditedTexts()
  const publisher = createPublisher()
  let heartbeat: HeartbeatState = assessBridgeHeartbeat(null, 0)
  let lastBeat: BridgeHeartbeat | null = null
  let server: BridgeClient | null = null
  let meta: PairingMeta | null = null
  /** Opening it reads a database. It holds for one connection and pairing. */
  let line: BridgeLine | null = null
  let sentDays: string[] = []
  /** Whether more was told than one pass takes in. */
  let hasMore = false
  /** The plugin's pairing by which the server was last asked for its own. */
  let askedFor: string | null = null

  async function readHeartbeat() {
    const place = access()
    const text = place === 'native' ? readHeartbeatNative() : place && readVaultAppFile(place, appFolder, heartbeatFile)
    return parseBridgeHeartbeat(await text)
  }

  /** An edit that was sent, as it was before. */
  function keptOf(intentId: string): WaitingRecord | undefined {
    const kept = readSent(store).find(record => record.intentId === intentId)
    return kept && { ...kept, isSent: undefined, writtenAt: undefined, owner: undefined }
  }

  /**
   * The pairing has ended: what this planner has sent, and no copy of the vault has taken, is its own to write again. As long as
   * it can't write there, all of that waits for the next pairing.
   */
  async function takeBack(): Promise<void> {
    const sent = new Set([...readSent(store).map(({ intentId }) => intentId), ...sentIds(store)])
    const ids = access() && !routesThroughBridge(heartbeat) ? [...sent] : []
    const keyOf = ids.length > 0 && server && (await openBridgeKeys(server))
    if (!keyOf) return
    // Each goes before what already waits, so the last comes first.
    for (const intentId of ids.toReversed()) {
      const entityId = intentRowId({ intentId })
      const row = await server?.client.getRow(bridgeApp, entityId, server.accountId)
      const key = row && !row.deleted && (await keyOf(bridgeRowGeneration(row.envelope)))
      const opened = key && ((await openBridgeRow(key, row.envelope)) as WaitingRecord | null)
      const record = opened || (row?.deleted ? null : keptOf(intentId))
      // The texts of days differ from the agreement.
      if (record && record.type !== 'daily_note_write') addRecords(store, [record])
      settleSent(store, new Map([[intentId, 'taken']]))
      if (record && server) await stream.remove(server, entityId)
    }
    store.remove(sentKey)
  }

  /** In a household, the paired vault may be somebody else's. In one's own, its plugin has never run. */
  const isPairedHere = () => meta !== null && (lastBeat !== null || !meta.userSyncId || isUser(meta.userSyncId))

  /** Who writes the vault now. */
  async function look(): Promise<HeartbeatState> {
    const now = Date.now()
    const beat = await readHeartbeat()
    const state = assessBridgeHeartbeat(beat, now)
    lastBeat = beat
    server = await bridgeClient()
    // A browser that has lost the key to its token is still paired.
    meta = server
      ? await fetchBridgePairingMeta(store, server, now)
      : isVaultSyncEnabled()
        ? knownPairing(store).meta
        : null
    if (server && state.generation && state.generation !== meta?.generation && state.generation !== askedFor) {
      askedFor = state.generation
      meta = (await fetchBridgePairingMeta(store, server, now, true)) ?? meta
    }
    heartbeat = {
      ...state,
      pairingStale: isPairingStale(state, meta),
      vaultPosture: deriveVaultPosture(state, isPairedHere()),
    }
    return heartbeat
  }

  async function openLine(): Promise<BridgeLine> {
    if (!server || !meta) throw new BridgeError('unconfigured')
    if (line?.client !== server.client || line.meta.generation !== meta.generation)
      line = await openBridgeLine(server, meta)
    if (!line) throw new BridgeError('key-pending')
    return line
  }

  /** Fails with what is in the way. */
  async function asking<Answer>(work: (line: BridgeLine) => Promise<Answer>): Promise<Answer> {
    try {
      return await work(await openLine())
    } catch (error) {
      if (error instanceof BridgeError) throw error
      const isPaused = error instanceof VaultError && error.status === 429
      throw new BridgeError(isPaused ? 'rate-limited' : 'unreachable')
    }
  }

  const outbox = (line: BridgeLine) => ({ store, stream, line, now: Date.now })
  /** By what could not be done: a full server can still be read. */
  const failures = new Map<string, { reason: BridgeTrouble; inARow: number }>()

  /** Answers whether it could be done. */
  async function attempt(deed: string, work: (line: BridgeLine) => Promise<unknown>): Promise<boolean> {
    try {
      await asking(work)
      failures.delete(deed)
      return true
    } catch (error) {
      const { reason } = error as BridgeError
      failures.set(deed, { reason, inARow: (failures.get(deed)?.inARow ?? 0) + Number(reason !== 'key-pending') })
      return false
    }
  }

  /** The tasks that were ticked beside the notes. They go from the server once the planner has stored them. */
  async function takeTicks(line: BridgeLine, planner: PassPlanner): Promise<void> {
    const ended = planner.takeTicks(stream.ticks())
    for (const { actionId } of ended) await stream.remove(line, bridgeRowIds.action + actionId)
  }

  /**
   * Of a day that the plugin has not told of, the file is read where it can be: one that is unknown, or was written here just
   * before, as an editor may have saved an older text over that.
   */
  async function readUntold({ notes }: Agreement, news: Map<string, Observation>, dates: string[]): Promise<void> {
    const place = access()
    const written = Object.keys(notes).filter(date => notes[date]?.written && notes[date]?.observed === undefined)
    for (const date of [...dates.filter(other => !notes[other]), ...written]) {
      if (!place || news.has(date)) continue
      const note = await readNote({ access: place, settings: settings() }, { date }).catch(() => null)
      if (note) news.set(date, toldOf(note))
    }
  }

  async function read(held: HeldAgreement, planner: PassPlanner, dates: string[] | null): Promise<ReadNews | null> {
    const isRead = await attempt('read', async line => {
      // Under another pairing, all is read anew: until then, the words of edits on their way would look taken out.
      if (!(await stream.read(line, Date.now()))) throw new BridgeError('unconfigured')
      if (stream.takeLoss()) {
        // Without those edits, a note would look as if somebody had taken their words out.
        await held.keep(withUnsent(held.now()))
        publisher.startOver()
        onReturned()
      }
      checkBridgeDelivery(store, stream.intents(), stream.isApplying(Date.now()), Date.now())
      await takeTicks(line, planner)
      if (await publisher.config(line, settings())) {
        stream.expect(bridgeRowIds.config)
        onTold()
      }
    })
    if (!isRead) return null
    if (readWaiting(store).length === 0) failures.delete('flush')
    const { observations, later, isFirst } = stream.observations(portion)
    if (!planner.takeNoteLinks(observations.filter(({ link }) => link))) return null
    const dateOf = observationNoteKey(settings())
    const news = new Map<string, Observation>()
    for (const told of observations) {
      const date = dateOf(told)
      if (date) news.set(date, told)
    }
    // Another vault of the same account has other notes.
    const firstNotes = [...news].map(([date, told]) => ({ date, text: told.content, lastModified: told.observedAt }))
    if (isFirst && isOtherVault(held.now(), firstNotes)) {
      // The planner takes words on their way for the vault's: once the server has lost them, only the agreement tells.
      const { dailyNotes } = planner.now()
      const unsent = writesOf(held.now().notes).filter(
        ({ date }) => dailyNotes[date]?.fromObsidian || dailyNotes[date]?.typedOver,
      )
      if (unsent.length > 0 && (await send(held, unsent)).waiting.length > 0) {
        // A server that refuses them is not asked again at once.
        hasMore = false
        return null
      }
      await held.keep({ notes: {} })
    }
    const edited = readUnseen(store)
    await readUntold(held.now(), news, [...(dates ?? []), ...edited])
    const agreement = held.now()
    // An edit may have left the server's rows already, while what its note holds now is yet to be taken in.
    const laterDates = new Set(later.map(dateOf))
    const notes = observedNotes({
      agreement,
      news,
      waiting: waiting(),
      edited,
      sent: sentDays,
      editedText,
      now: new Date(),
    }).filter(({ date }) => !laterDates.has(date))
    hasMore = later.length > 0
    return {
      notes,
      scan: dates || hasMore ? null : scanOf(agreement, notes),
      failures: new Map(),
      settle() {
        stream.settle(portion)
        sentDays = sentDays.filter(date => laterDates.has(date))
      },
    }
  }

  /** Texts of notes. Each tells what it was made of, so that the vault's own changes stay. */
  async function send(held: HeldAgreement, writes: NoteWrite[]) {
    const { dailyNotesPath = '', dailyNotePattern } = settings()
    const createdAt = new Date().toISOString()
    const placeOf = (date: string) =>
      isDailyNote(date)
        ? { date, path: dailyNotePath(dailyNotesPath, date, dailyNotePattern) }
        : { date: null, path: date }
    const intents = writes.map(({ date, from, text }) => ({
      ...{ v: 1, kind: 'intent', type: 'daily_note_write', intentId: crypto.randomUUID(), createdAt },
      ...{ ...placeOf(date), content: text, origin: from ?? '' },
    })) as unknown as BridgeIntent[]
    const isSent = await attempt('send', line => sendIntents(outbox(line), intents))
    if (isSent) await held.keep(writes.reduce(withSent, held.now()))
    sentDays = isSent ? writes.map(({ date }) => date) : []
    return { unwritten: new Map<string, Error>(), waiting: isSent ? [] : writes.map(({ date }) => date) }
  }

  return {
    look,
    startOver: stream.startOver,
    status: (): BridgeStatus => ({
      heartbeat,
      lastBeatMs: lastBeat?.tsMs ?? null,
      meta,
      copies: readStoredJson(store, copiesKey),
      delivery: readBridgeDeliveryState(store),
    }),
    isRouted: () => routesThroughBridge(heartbeat),
    /** Null while the planner writes the notes by itself. */
    way: (held: HeldAgreement, planner: PassPlanner): NotesWay | null =>
      routesThroughBridge(heartbeat)
        ? {
            read: dates => read(held, planner, dates),
            write: writes => send(held, writes),
            trouble: () =>
              [...failures.values()].map(({ reason, inARow }) => bridgeTroubleText(reason, inARow)).find(Boolean) ??
              null,
            next: () =>
              !failures.has('read') && (hasMore || sentDays.length > 0)
                ? { dates: [], ms: 0 }
                : failures.size > 0
                  ? { dates: [], ms: retryMs }
                  : null,
          }
        : null,
    /** Edits on their way into the vault, of any planner. */
    intents: stream.intents,
    /** Whether an edit waits for another vault than this one. */
    isHeldBack: ({ owner }: WaitingRecord) => owner !== undefined && server !== null && owner !== server.owner,
    /** Sends what waits in the list, if it is the plugin's to write. */
    flush: async (isWanted: (record: WaitingRecord) => boolean): Promise<boolean> =>
      (meta !== null || routesThroughBridge(heartbeat)) &&
      attempt('flush', line =>
        flushBridgeOutbox(outbox(line), record =>
          isWanted(record) ? withFolder(present(record), settings()) : undefined,
        ),
      ),
    /** What is done beside the notes, whoever writes them. */
    async beside(planner: PassPlanner, calendar: () => Projection): Promise<boolean> {
      if (!server) return false
      if (!meta) {
        await takeBack().catch(() => {})
        return false
      }
      const work = asking(async line => {
        if (!routesThroughBridge(heartbeat) && (await stream.read(line, Date.now()))) await takeTicks(line, planner)
        await publisher.calendar(line, calendar())
      })
      return work.then(
        () => true,
        () => false,
      )
    },
    /** Where the vault's daily notes are, if this folder is a copy of the paired vault. */
    async vaultSettings(): Promise<Pick<VaultConfig, 'dailyNotesPath' | 'dailyNotePattern' | 'taskHeading'> | null> {
      if (!meta || lastBeat?.generation !== meta.generation) return null
      const config = await asking(readBridgeConfig).catch(() => null)
      if (!config) return null
      const { dailyNotesPath, dailyNotePattern, taskHeading } = config
      return { dailyNotesPath, dailyNotePattern, taskHeading }
    },
  }
}
