/*
 * Simulates in memory a server of rows and the devices that sync through it. The row map and its
 * one sequence counter are common to all devices that `connect`, while each device keeps its own
 * cursor, baseline, changed ids and notes of what it has sent. A sync pulls first, merging newer
 * rows into the planner and renewing the baseline, then lets others act, and last pushes what
 * differs from the baseline. The given `fate` decides where a sync breaks off, and so what the
 * device still holds to be unsent.
 */
import type { NoteBases } from '../../sync/merge/notes'
import type { SyncData } from '../../sync/merge/syncData'
import { hasOtherWay } from '../../sync/otherWays'
import { memoryStore } from '../../sync/payload/slices.fixture'
import type { Transport } from '../../sync/simulation/history.fixture'
import { type DailyNote, dailyNoteText } from '../../tasks'
import { vaultConnectionKey } from '../connection'
import {
  applyRows,
  changedRows,
  classifyVanishedRows,
  deletionsOfReturned,
  deletionTimeOf,
  type Entity,
  entityToSend,
  getLocalEntity,
  isPropagated,
  isSuspected,
  type NoteLineages,
  type PulledRow,
  restingRows,
  rowText,
  type SentCopy,
  sentCopyOf,
  splitEntityId,
  withSentNotes,
} from '.'

/**
 * A deleted row stays in the map with `text` null, so that a device with an older cursor still
 * hears of the deletion.
 */
interface StoredRow {
  seq: number
  text: string | null
  deletedAt: number
}

/** The least that a server of rows can be, with the least device that keeps the order of steps. */
export function sharedRows(): Transport {
  const rows = new Map<string, StoredRow>()
  let seq = 0
  let devices = 0
  // Each write takes the next number, so a rewritten row lies beyond every cursor set before. The
  // writer reads its own row again too: with its cursor at 4, a push that stores number 5 comes
  // back in its next pull.
  const put = (entityId: string, text: string | null, deletedAt = 0) =>
    rows.set(entityId, { seq: ++seq, text, deletedAt })

  return {
    writes: () => seq,
    connect(planner, store = memoryStore()) {
      store.write(vaultConnectionKey, '{"enabled":true}')
      let seen: SyncData | null = null
      let cursor = 0
      // Rows that the last merge put off. The cursor has already passed them, so they are kept
      // here and handed to the next merge ahead of the new ones.
      let later: PulledRow[] = []
      let lineages: NoteLineages = {}
      const deviceId = `device ${++devices}`
      // The text of each row as the device and the server last agreed on it; whatever differs from
      // it is to be sent.
      const baseline = new Map<string, string>()
      const sentNotes: NoteBases = {}
      const sentRecords = new Map<string, SentCopy[]>()
      const changed = new Set<string>()

      const entityOf = (entityId: string): Entity | undefined => {
        const text = baseline.get(entityId)
        return text === undefined ? undefined : JSON.parse(text)
      }
      // Collects what has changed since the last look, then drops each id whose row equals its
      // baseline again. An edit that was undone is thus not sent, nor is a record that was made
      // and removed between two syncs: it has neither a row nor a baseline.
      function follow(data: SyncData) {
        const news = changedRows(seen, data)
        for (const entityId of [...news.changed, ...news.vanished]) changed.add(entityId)
        seen = data
        for (const entityId of changed) {
          const entity = getLocalEntity(data, entityId)
          if ((entity ? rowText(entity) : undefined) === baseline.get(entityId)) changed.delete(entityId)
        }
      }
      const missing = (data: SyncData) => [...changed].filter(entityId => !getLocalEntity(data, entityId))

      // The texts that a note here may have grown from: the agreed one first, then those sent
      // without an answer, any of which the server may hold.
      function basesOf(entityId: string): string[] | undefined {
        const agreed = splitEntityId(entityId)[0] === 'dailyNotes' && entityOf(entityId)
        return agreed
          ? [dailyNoteText(agreed.value as DailyNote), ...(sentNotes[String(agreed._key)] ?? [])]
          : undefined
      }
      const noteBasesOf = (pulled: PulledRow[]): NoteBases =>
        Object.fromEntries(
          pulled.flatMap(({ entityId }) => {
            const bases = basesOf(entityId)
            return bases ? [[splitEntityId(entityId)[1], bases]] : []
          }),
        )

      function pull() {
        const data = planner.data()
        // Edits made since the last sync must be counted before the merge, or vanished rows would
        // be overlooked.
        follow(data)
        const { reasons } = classifyVanishedRows(missing(data), data, { entityOf })
        const rests = restingRows(data, later)
        const lost = [...reasons].filter(([entityId, reason]) => isSuspected(reason) && !rests(entityId))
        const wanted = new Set(lost.map(([entityId]) => entityId))
        // A row that is missing here without a good reason is read again even if the cursor has
        // passed it, unless it rests.
        const news = [...rows].filter(([entityId, row]) => row.seq > cursor || wanted.has(entityId))
        const opened = news.map(([entityId, { text, deletedAt }]) => ({
          entityId,
          entity: text === null ? null : JSON.parse(text),
          deletedAt,
        }))
        cursor = seq
        const pulled = [...later, ...opened]
        const now = new Date(planner.now())
        const merged = applyRows(data, pulled, {
          now,
          entityOf,
          noteBases: noteBasesOf(pulled),
          unsent: missing(data),
          lineages,
          isBehind: false,
          isUnsure: hasOtherWay(store, 'server'),
          unheardCopies: entityId => sentRecords.get(entityId) ?? [],
        })
        later = merged.later
        lineages = merged.lineages
        if (merged.data !== data) planner.take(merged.data)
        const dirty = new Set(merged.dirty)
        const after = planner.data()
        for (const { entityId, entity } of pulled) {
          // For a dirty row the baseline is what the server holds, not what the merge made of it.
          // The difference keeps the id in `changed`, and the next push sends the merged row.
          const held = dirty.has(entityId) ? entity : getLocalEntity(after, entityId)
          if (held) baseline.set(entityId, rowText(held))
          else baseline.delete(entityId)
          sentRecords.delete(entityId)
          changed.add(entityId)
        }
        follow(after)
      }

      function push(fate: string, reach: number) {
        const data = planner.data()
        follow(data)
        const rests = restingRows(data, later)
        const { reasons } = classifyVanishedRows(missing(data), data, { entityOf })
        const unsent = [...changed].filter(entityId => !rests(entityId))
        const [living, gone] = [true, false].map(isLiving =>
          unsent.filter(entityId => Boolean(getLocalEntity(data, entityId)) === isLiving),
        ) as [string[], string[]]
        // Lists of deletions that name a record among the living rows go after those records, and
        // only if none was missed.
        const waiting = deletionsOfReturned(
          new Map(living.map(entityId => [entityId, getLocalEntity(data, entityId) as Entity])),
        )
        const first = living.filter(entityId => !waiting.has(entityId))
        // Living rows go at once, and each deletion by itself.
        const sent = [...first, ...waiting.keys(), ...(fate === 'half stored' ? gone.slice(0, gone.length / 2) : gone)]
        // Noted before the request can fail, for a device without an answer cannot tell whether
        // its copy arrived.
        for (const entityId of living) {
          const copy = sentCopyOf(getLocalEntity(data, entityId)?.value ?? {})
          sentRecords.set(entityId, [...(sentRecords.get(entityId) ?? []), copy])
        }
        if (unsent.length > 0 && fate === 'request lost') throw new TypeError(fate)
        // Ids without their kind: if `tasks:a` was missed, the deletion of `a` from another list
        // is held back as well. This works because living rows are gone through before deletions.
        const missedIds = new Set<string>()
        for (const entityId of sent) {
          const [, id] = splitEntityId(entityId)
          const entity = getLocalEntity(data, entityId)
          if (!entity && !isPropagated(reasons.get(entityId))) continue
          const present = rows.get(entityId)
          // Others have written it since this device has read.
          const isMissed = entity?._kind !== 'dailyNotes' && present && present.seq > reach && (entity || present.text)
          if (isMissed) {
            missedIds.add(id)
            sentRecords.get(entityId)?.pop()
          }
          if (missedIds.has(id) || (missedIds.size > 0 && waiting.has(entityId))) continue
          const text = entity && rowText(entity)
          const sent = entity && entityToSend(entity, { lineages, deviceId, now: new Date(planner.now()), entityOf })
          put(entityId, sent && rowText(sent), entity ? 0 : deletionTimeOf(data, entityId, entityOf(entityId)))
          // The row is stored, but this device does not know it: baseline and `changed` stay as
          // they were, and only the note's text is remembered as a possible base.
          if (fate === 'answer lost') {
            const date = entity?._kind === 'dailyNotes' && entity._key
            if (date) sentNotes[date] = [...(sentNotes[date] ?? []), dailyNoteText(entity.value as DailyNote)]
            continue
          }
          if (sent) lineages = withSentNotes(lineages, [sent])
          // The baseline takes the planner's own text, not the sent one, which may carry extras or
          // a shortened list and would never equal the local row.
          if (text) baseline.set(entityId, text)
          else baseline.delete(entityId)
          changed.delete(entityId)
          sentRecords.delete(entityId)
          delete sentNotes[splitEntityId(entityId)[1]]
        }
        if (unsent.length > 0 && fate !== 'stored') throw new TypeError(fate)
      }

      return {
        noticeEdit() {},
        async sync(fate, meanwhile) {
          if (fate === 'unreachable') throw new TypeError(fate)
          pull()
          // Taken before the others act, so that whatever they write meanwhile has a higher number
          // and counts as missed.
          const reach = seq
          await meanwhile()
          push(fate, reach)
        },
      }
    },
  }
}
