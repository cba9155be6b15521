import { type App, Platform } from 'obsidian'
import { openPageStream } from '../src/syncServer/events/pageStream'
import { isOwnSeq } from '../src/syncServer/ownWrites'
import {
  type BridgeIntent,
  bridgeApp,
  bridgeRowIds,
  type CopyStatus,
  pairingMetaOf,
  type SidebarAction,
  type VaultConfig,
} from '../src/vaultText/rows/bridgeRows'
import { applyIntent, noteOf } from './apply'
import { type CopyMemory, loadMemory, memoryFor, saveMemory } from './copyMemory'
import { beatHeart, lastBeatOf } from './heartbeat'
import { createLease } from './lease'
import { pairingMeta } from './pairing'
import { createReport, restMs } from './report'
import { openRows } from './rows'
import { connect } from './server'
import type { Pairing, Settings } from './settings'

// One pairing at work, from the start of the notes app to its end: rounds in which edits come in and notes are told of.

const pollMs = 20_000
/** While the server tells of news by itself, or nobody is there. */
const slowPollMs = 60_000
const beatMs = 60_000
const statusMs = 60 * 60_000
/** A link that was reported to nobody by then was taken out again. */
const linkMs = 10 * 60_000
const mostTaken = 1000

const platform = () =>
  (Platform.isIosApp && 'iOS') ||
  (Platform.isAndroidApp && 'Android') ||
  (Platform.isMacOS && 'macOS') ||
  (Platform.isWin && 'Windows') ||
  'Linux'

const vaultConfigOf = (record: Record<string, unknown> | null): VaultConfig | null => {
  if (record?.kind !== 'config') return null
  const folder = String(record.dailyNotesPath ?? '').replace(/^\/+|\/+$/g, '')
  return { ...(record as unknown as VaultConfig), dailyNotesPath: folder === '.' ? '' : folder }
}

interface Options {
  app: App
  version: string
  settings: Settings & { pairing: Pairing }
  /** What went wrong in the last round; null when all is well. */
  onProblem(error: unknown): void
  onNews(): void
}

export type Bridge = Awaited<ReturnType<typeof startBridge>>

export async function startBridge({ app, version, settings, onProblem, onNews }: Options) {
  const { pairing } = settings
  const now = () => Date.now()
  const memory: CopyMemory = memoryFor(loadMemory(app), pairing)
  const client = connect(pairing)
  const rows = await openRows(client, pairing, settings.keys, memory)
  let isOver = false
  const pause = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))
  const lease = createLease({ rows, deviceId: memory.deviceId, now, pause })

  /** By path, when somebody else than this plugin last changed a note. */
  const changes = new Map<string, number>()
  const changedAt = (path: string) => changes.get(path) ?? Number.NEGATIVE_INFINITY
  const report = createReport({ app, memory, rows, now, changedAt })

  let beat = await lastBeatOf(app, memory.deviceId, pairing.generation)
  const goOnBeating = () => beat && beatHeart(app, beat, now()).catch(() => {})
  await goOnBeating()
  let sent = { status: '', at: 0 }
  let config: VaultConfig | null = null

  async function applyWaiting(present: VaultConfig): Promise<{ held: number; isWaiting: boolean }> {
    const vault = { app, settings, config: present, isBehind: report.isBehind }
    const blocked = new Set<string>()
    let held = 0
    let isWaiting = false
    for (const id of rows.idsOf(bridgeRowIds.intent)) {
      if (memory.applied[id]) continue
      if (memory.taken.includes(id)) {
        await rows.remove(id)
        continue
      }
      const intent = (await rows.open(id)) as BridgeIntent | null
      // Sealed with a key that nobody has any more, or put under another name.
      if (!intent || bridgeRowIds.intent + intent.intentId !== id) {
        held++
        continue
      }
      const note = noteOf(intent)
      const outcome = blocked.has(note)
        ? 'later'
        : await applyIntent({ ...vault, now: now() }, intent).catch(error => {
            // Its message may name the note.
            console.warn(`Tolvane bridge: a change could not be written (${(error as Error).name})`)
            return 'held' as const
          })
      if (typeof outcome !== 'string') {
        memory.applied[id] = { ...outcome, at: now() }
        continue
      }
      blocked.add(note)
      if (outcome === 'held') held++
      else isWaiting = true
    }
    saveMemory(app, memory)
    return { held, isWaiting }
  }

  function forgetApplied(id: string) {
    delete memory.applied[id]
    memory.taken = [...memory.taken, id].slice(-mostTaken)
  }

  /** Only once the planner can read what the notes hold now: it takes an edit for made as long as its row is there. */
  async function removeApplied(waiting: Set<string>) {
    for (const [id, { path, subject, at }] of Object.entries(memory.applied)) {
      const isReported = !subject || memory.notes[subject]?.agreed !== undefined || now() - at > linkMs
      if ((path && waiting.has(path)) || !isReported) continue
      await rows.remove(id)
      forgetApplied(id)
    }
  }

  /** How far back the planner looks for done tasks is part of it. */
  async function tellPairing() {
    const meta = pairingMeta(settings)
    if (JSON.stringify(rows.plain(bridgeRowIds.pairing)) !== JSON.stringify(meta))
      await rows.sendPlain(bridgeRowIds.pairing, meta)
  }

  async function tellStatus(isStale: boolean, held: number) {
    const status: Omit<CopyStatus, 'ts'> = {
      kind: 'copy',
      generation: pairing.generation,
      stale: isStale,
      held,
      name: memory.name || platform(),
      platform: platform(),
      pluginVersion: version,
      pairedAt: pairing.pairedAt,
    }
    const text = JSON.stringify(status)
    if (text === sent.status && now() - sent.at < statusMs) return
    await rows.sendPlain(bridgeRowIds.copy + memory.deviceId, { ...status, ts: new Date(now()).toISOString() })
    sent = { status: text, at: now() }
  }

  /** Answers whether there is something to look at again soon. */
  async function goRound(): Promise<boolean> {
    await rows.refresh(report.onObservation)
    for (const id of Object.keys(memory.applied)) if (!rows.get(id)) forgetApplied(id)
    const meta = pairingMetaOf(rows.plain(bridgeRowIds.pairing))
    const isStale = meta?.generation !== pairing.generation
    config = vaultConfigOf(await rows.open(bridgeRowIds.config))
    beat = {
      // Without a pairing on the server, some copy has ended it.
      paired: meta !== null,
      accountId: pairing.accountId,
      deviceId: memory.deviceId,
      stamping: !config ? 'no-config' : config.blockIdWrites ? 'armed' : 'off',
      generation: pairing.generation,
      pairingStale: meta !== null && isStale,
    }
    await beatHeart(app, beat, now()).catch(() => {})
    let held = 0
    let isWaiting = false
    if (!isStale && config) {
      const isApplier = await lease.hold()
      if (isApplier) {
        await tellPairing()
        ;({ held, isWaiting } = await applyWaiting(config))
      }
      const waiting = await report.notes(settings, config)
      saveMemory(app, memory)
      if (isApplier) await removeApplied(waiting)
      isWaiting ||= waiting.size > 0 || (isApplier && Object.keys(memory.applied).length > 0)
    }
    await tellStatus(isStale, held)
    saveMemory(app, memory)
    onNews()
    return isWaiting
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  let nextAt = Number.POSITIVE_INFINITY
  let running: Promise<void> | null = null
  let isWanted = false
  let isLive = false

  const isSomebodyThere = () => typeof document === 'undefined' || !document.hidden

  function schedule(ms: number) {
    if (isOver || now() + ms >= nextAt) return
    clearTimeout(timer)
    nextAt = now() + ms
    timer = setTimeout(run, ms)
  }

  function run(): Promise<void> {
    nextAt = Number.POSITIVE_INFINITY
    // What has called for it may have come too late for the round that is under way.
    if (running) isWanted = true
    running ??= goRound()
      .then(
        isWaiting => {
          onProblem(null)
          if (isWaiting) schedule(restMs)
        },
        error => {
          saveMemory(app, memory)
          onProblem(error)
        },
      )
      .finally(() => {
        running = null
        if (isWanted) schedule(0)
        isWanted = false
        schedule(isLive || !isSomebodyThere() ? slowPollMs : pollMs)
      })
    return running
  }

  const beating = setInterval(goOnBeating, beatMs)
  const closeStream = openPageStream(
    { ...pairing, vaultToken: pairing.deviceToken, enabled: true },
    {
      onEvent({ seq, app: changed }) {
        if (changed === bridgeApp && !isOwnSeq(seq)) schedule(0)
      },
      onState: state => {
        isLive = state === 'open'
      },
      onWithdrawn: () => {},
    },
  )
  run()

  return {
    memory,
    /** Somebody has changed a note. */
    noteChanged(path: string) {
      changes.set(path, now())
      schedule(restMs)
    },
    round: run,
    config: () => config,
    async calendars(): Promise<Record<string, unknown>[]> {
      const opened = await Promise.all(
        rows.idsOf(bridgeRowIds.calendar).map(async id => ({ id, projection: await rows.open(id) })),
      )
      return opened.flatMap(({ id, projection }) =>
        projection && bridgeRowIds.calendar + projection.deviceId === id ? [projection] : [],
      )
    },
    /** Answers what takes it back, as long as the planner hasn't seen it. */
    async tellTick(taskId: string): Promise<() => Promise<void>> {
      const at = new Date(now()).toISOString()
      const actionId = crypto.randomUUID()
      const action: SidebarAction = {
        kind: 'action',
        actionId,
        type: 'task_complete',
        taskId,
        completedAt: at,
        createdAt: at,
      }
      const id = bridgeRowIds.action + actionId
      await rows.send([await rows.seal(id, action)])
      return () => rows.remove(id)
    },
    async stop() {
      isOver = true
      clearTimeout(timer)
      clearInterval(beating)
      closeStream()
      await running
      await lease.giveBack().catch(() => {})
    },
  }
}
