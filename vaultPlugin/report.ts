import type { App, TFile } from 'obsidian'
import { addDays, toDateKey } from '../src/lib/civilDate'
import { noteTextHash } from '../src/vaultText/notes/sections'
import {
  type Observation,
  observationRowId,
  observationSubject,
  type VaultConfig,
} from '../src/vaultText/rows/bridgeRows'
import type { CopyMemory, KnownNote } from './copyMemory'
import { isNews } from './news'
import { changeNote, lineInUse } from './notes'
import type { BridgeRows } from './rows'
import type { Settings } from './settings'
import { stampTasks } from './stamp'
import { observationOf, type WatchedNote, watchedNotes } from './watched'

// Tells the planner what the notes hold. Other copies of the vault do so, too, and some of them have slept for a month.

const scanDays = 90
/** Somebody who writes stops for a moment now and then. A note that was renamed is gone for a moment. */
export const restMs = 5000
/** For so long, an edit waits for its note to reach this copy. */
const arrivalMs = 10 * 60_000
const batchLength = 50
const batchSize = 1_000_000

const markOf = ({ content, path, link, scoped }: Observation) =>
  content === null ? 'gone' : `${noteTextHash(content)}${content.length}${scoped ? ' scoped' : link ? ` ${path}` : ''}`

interface Reporter {
  app: App
  memory: CopyMemory
  rows: BridgeRows
  now(): number
  /** When the file was last changed by somebody else than this plugin, as far as it has seen. */
  changedAt(path: string): number
}

export function createReport({ app, memory, rows, now, changedAt }: Reporter) {
  const startedAt = now()
  /** By subject, since when its note is gone, or other than on the server. */
  const since = new Map<string, number>()
  const durationOf = (subject: string) => {
    if (!since.has(subject)) since.set(subject, now())
    return now() - (since.get(subject) ?? 0)
  }
  /** A clock that was set back meanwhile must not hold it up. */
  const isResting = (path: string) => Math.abs(now() - changedAt(path)) >= restMs

  /** Whether all its tasks have a reference now: the line that somebody is writing gets its own later. */
  async function stamp({ file, noteKey }: WatchedNote): Promise<boolean> {
    const isTaken = (blockId: string) =>
      app.vault
        .getMarkdownFiles()
        .some(other => other !== file && app.metadataCache.getFileCache(other)?.blocks?.[`tl-${blockId}`])
    const stamped = (text: string, line: number | null) => stampTasks(text, { noteKey, lineInUse: line, isTaken })
    await changeNote(app, file, text => stamped(text, lineInUse(app, file)))
    const text = await app.vault.read(file)
    return stamped(text, null) === text
  }

  /** What has become of a note that isn't watched any more; undefined while that isn't sure. */
  function ending(subject: string, known: KnownNote): Observation | null | undefined {
    const file = app.vault.getFileByPath(known.path)
    // Right after its start, the notes app doesn't know yet what a note holds.
    if (file && !app.metadataCache.getFileCache(file)) return undefined
    if (durationOf(subject) < restMs) return undefined
    const gone = observationOf(known, null, now())
    if (!file) return { ...gone, deleted: true }
    if (known.kind === 'link') return { ...gone, unlinked: true }
    return known.kind === 'scoped' ? { ...gone, scoped: false, withdrawn: true } : null
  }

  interface News {
    subject: string
    observation: Observation
    note: KnownNote
  }

  async function send(news: News[]) {
    const written = []
    for (const { subject, observation } of news) {
      const row = await rows.seal('', observation)
      written.push({ ...row, entityId: await observationRowId(rows.key, subject) })
    }
    await rows.send(written)
    for (const { subject, observation, note } of news) {
      const mark = markOf(observation)
      memory.notes[subject] = {
        ...note,
        agreed: mark,
        latest: mark,
        latestAt: Date.parse(observation.mtime ?? observation.observedAt),
      }
      since.delete(subject)
    }
  }

  return {
    /** What any copy of the vault has told, this one included. `isFormer`: before something later that the server has lost. */
    async onObservation(id: string, record: Record<string, unknown>, isFormer: boolean) {
      const observation = record as unknown as Observation
      if (observation.kind !== 'observation' || typeof observation.path !== 'string') return
      const subject = observationSubject(observation)
      if ((await observationRowId(rows.key, subject)) !== id) return
      const kind = observation.link ? 'link' : observation.scoped || observation.withdrawn ? 'scoped' : 'daily'
      const latestAt = Date.parse(observation.mtime ?? observation.observedAt)
      const { path, targetId } = observation
      const known = memory.notes[subject] ?? { path, kind, ...(targetId && { targetId }) }
      const latest = markOf(observation)
      memory.notes[subject] = { ...known, latest, latestAt, ...(isFormer && known.agreed && { agreed: latest }) }
    },

    /**
     * Whether this copy's note lacks what another copy has told of. Whatever carries the notes about will bring it; an edit
     * of the old text would make two notes of one.
     */
    async isBehind(subject: string, file: TFile | null): Promise<boolean> {
      const known = memory.notes[subject]
      if (!known?.latest || known.agreed === known.latest) return false
      const mark = markOf(observationOf(known, file && (await app.vault.read(file)), now()))
      if (mark !== known.latest) {
        if (file && isNews(known, mark, file.stat.mtime, 0)) return false
        if (durationOf(`behind ${subject}`) < arrivalMs) return true
      }
      since.delete(`behind ${subject}`)
      known.agreed = known.latest
      return false
    },

    /** Reports what has changed. Answers the notes that have to wait, as while somebody is writing there. */
    async notes(settings: Settings, config: VaultConfig): Promise<Set<string>> {
      const waiting = new Set<string>()
      const firstDate = addDays(toDateKey(new Date(now())), -scanDays)
      // The planner learns what became of its edits, however old the day is.
      const edited = new Set(Object.values(memory.applied).map(({ path }) => path))
      const isRecent = (date: string, file: TFile) =>
        date >= firstDate || file.path in memory.notes || edited.has(file.path) || changedAt(file.path) > startedAt
      const watched = watchedNotes(app, settings, config, isRecent)
      const news: News[] = []
      let size = 0
      const add = async (added: News) => {
        news.push(added)
        size += added.observation.content?.length ?? 0
        if (news.length < batchLength && size < batchSize) return
        await send(news.splice(0))
        size = 0
      }

      async function look(note: WatchedNote) {
        const { subject, file, kind, path, targetId } = note
        const known = memory.notes[subject]
        // Notes that nobody has touched since the pairing stay as they are.
        const isNew = file.stat.mtime > Date.parse(settings.pairing?.pairedAt ?? '')
        const isStamped = kind !== 'link' && config.blockIdWrites && isNew
        // One note that can't be read or written holds up no other.
        const isWhole = !isStamped || (await stamp(note).catch(() => false))
        const text = await app.vault.read(file).catch(() => null)
        if (text === null) return
        const mtime = file.stat.mtime
        const observation = {
          ...observationOf(note, text, now()),
          mtime: new Date(mtime).toISOString(),
          ...(known && known.path !== path && { previousPath: known.path }),
        }
        const mark = markOf(observation)
        const seen = { ...known, kind, path, ...(targetId && { targetId }), mtime: isWhole ? mtime : undefined }
        const { agreed, latest } = known ?? {}
        if (isNews({ ...known }, mark, mtime, durationOf(subject))) await add({ subject, observation, note: seen })
        else if (mark === latest || mark === agreed || agreed === undefined) {
          memory.notes[subject] = mark === latest ? { ...seen, agreed: mark } : seen
          since.delete(subject)
        } else waiting.add(path)
      }

      for (const note of watched.values()) {
        const { subject, file, path } = note
        const known = memory.notes[subject]
        if (known?.mtime === file.stat.mtime && known.path === path && known.kind === note.kind) continue
        if (isResting(path)) await look(note)
        else waiting.add(path)
      }

      for (const [subject, known] of Object.entries(memory.notes)) {
        // Another copy's note may not have come here yet.
        if (watched.has(subject) || known.agreed === undefined || known.agreed === 'gone') continue
        if (known.latest !== undefined && known.agreed !== known.latest) continue
        const observation = ending(subject, known)
        if (observation === undefined) waiting.add(known.path)
        else if (observation) await add({ subject, observation, note: { ...known, mtime: undefined } })
      }
      if (news.length > 0) await send(news)
      return waiting
    },
  }
}
