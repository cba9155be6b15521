import type { TextStore } from '../../platform/textStore'
import { withSealedLogins } from '../calendarLogins'
import { type EncryptedEnvelope, isEncryptedEnvelope } from '../crypto/fileKey'
import { lacksWatchword, noteOpened, noteSealed, noteSent, noteWritten, withWatchwords } from '../crypto/watchwords'
import { basesOf, noBases, withSent } from '../merge/bases'
import { sharePartsOf } from '../merge/partsOf'
import type { SyncData } from '../merge/syncData'
import { hasOtherWay } from '../otherWays'
import { isSameReading } from '../payload/plannerData'
import {
  beganEncrypted,
  CutOffText,
  type FirstSyncChoice,
  type Merged,
  mergeAndApply,
  newsTo,
  type OpenedFile,
  openText,
  type PlannerSide,
  sealText,
} from '../roundSteps'
import {
  lastSyncedKey,
  readLastSynced,
  readSharedFile,
  type SharedFile,
  staysEncrypted,
  writeLastSynced,
  writeSharedFile,
} from '../sharedFile'
import { serverOptionsFor, signed, withWritesOf } from '../snapshot/lineage'
import { SyncError } from '../syncError'
import type { CloudSyncConfig, SyncFileProvider } from './providers'

// One round with the file on the server: read it, merge it with the planner, and write it where it lacks something.

interface FileText {
  text: string
  /** Null where the server gives none. */
  etag: string | null
}

/** The file as it was last read or written here. */
interface Known extends FileText {
  /** Null for a text that was cut off for good: it is written over as if nothing stood there. */
  opened: OpenedFile | null
}

interface FileRoundParts {
  store: TextStore
  planner: PlannerSide
  provider(config: CloudSyncConfig): SyncFileProvider
  deviceId(): string
  retentionDays(): number
  now(): Date
  /** Keeps records that no screen can show. */
  keepOdd(key: string, records: unknown[]): void
  /** Between two pieces of work: lets the page answer keys and draw. */
  pause(): Promise<void>
  /** Between two tries, for as long as it pleases chance: two devices must not go on in step. */
  giveWay(): Promise<void>
  /** The file is being written now. */
  onWrite(): void
}

interface Wish {
  /** What the user has said to the data that were there first. */
  firstSync?: FirstSyncChoice | null
  /** From now on, whoever can fetch the file can read it. */
  isPlain?: boolean
}

const cutOffMs = 10 * 60_000
const mostTurns = 6

export function createFileRounds(parts: FileRoundParts) {
  const { store, planner } = parts
  let address = ''
  let known: Known | null = null
  /** The text that was sent last: the answer to it may have got lost. */
  let sent: Known | null = null
  /** The file as no key on this device has opened it. */
  let locked: FileText | null = null
  /** The planner's data when the file last held all of them. */
  let settled: SyncData | null = null

  const readPlanner = () => planner.buildSyncPayload(parts.now()).data
  const remember = (change: Partial<SharedFile>) => writeSharedFile(store, { ...readSharedFile(store), ...change })

  const ownWritesIn = (text: Known | null) => text?.opened?.file.writes?.[parts.deviceId()] ?? 0

  /** Whether a text that was cut off has stood there long enough: nobody is writing it any more. */
  function isGivenUp(text: string): boolean {
    const { cutOff } = readSharedFile(store)
    const [now, mark] = [parts.now(), `${text.length}:${text.slice(-100)}`]
    if (cutOff?.mark === mark) return now.getTime() - Date.parse(cutOff.since) >= cutOffMs
    remember({ cutOff: { mark, since: now.toISOString() } })
    return false
  }

  async function open({ text, etag }: FileText): Promise<OpenedFile | null> {
    const same = [known, sent].find(other => other?.opened && other.text === text)
    if (same) return same.opened
    try {
      return await openText(text)
    } catch (error) {
      if (error instanceof CutOffText && isGivenUp(text)) {
        if (beganEncrypted(text)) remember(noteSealed(readSharedFile(store)))
        return null
      }
      if (error instanceof SyncError && ['PASSPHRASE_REQUIRED', 'KEY_MISMATCH'].includes(error.code)) {
        locked = { text, etag }
      }
      throw error
    }
  }

  async function take(answer: FileText): Promise<Known> {
    if (known?.opened && known.text === answer.text) {
      known.etag = answer.etag
      return known
    }
    await parts.pause()
    const opened = await open(answer)
    if (opened) {
      remember({ ...noteOpened(readSharedFile(store), opened.file, opened.isEncrypted), cutOff: undefined })
      // Some versions leave it out.
      opened.file.id ??= readSharedFile(store).id
    }
    for (const [key, records] of Object.entries(opened?.leftOut ?? {})) parts.keepOdd(key, records)
    if (opened) {
      opened.file.data = await withSealedLogins(opened.file.data, readPlanner())
      await sharePartsOf(opened.file.data, readPlanner(), parts.pause)
    }
    return { ...answer, opened }
  }

  /** The same object for as long as the file is the same. */
  async function read(config: CloudSyncConfig): Promise<Known | null> {
    const answer = await parts.provider(config).read(config, (locked ?? known)?.etag ?? undefined)
    if (answer === 'unchanged' && !locked) return known
    // Meanwhile there may be a key to it.
    const text = answer === 'unchanged' ? locked : answer
    const found = text && (await take(text))
    locked = null
    return found
  }

  async function readText(config: CloudSyncConfig): Promise<string | null> {
    const answer = await parts.provider(config).read(config)
    return answer === 'unchanged' ? null : (answer?.text ?? null)
  }

  /** Answers false when another device was quicker. */
  async function write(config: CloudSyncConfig, found: Known | null, next: Known, hasLost: boolean): Promise<boolean> {
    const provider = parts.provider(config)
    const condition = found ? found.etag && { ifMatch: found.etag } : { ifNoneMatch: '*' as const }
    if (condition) {
      try {
        next.etag = await provider.write(config, next.text, condition)
        return true
      } catch (error) {
        if (!(error instanceof SyncError) || error.code !== 'PRECONDITION_FAILED') throw error
        if (!hasLost) return false
      }
    }
    // The server gives no tag, or one that never matches. What was merged has to stand there still, and then what was
    // written.
    if ((await readText(config)) !== (found?.text ?? null)) return false
    await provider.write(config, next.text, null)
    return (await readText(config)) === next.text
  }

  function finish(): null {
    writeLastSynced(store, parts.now())
    return null
  }

  const addressOf = (config: CloudSyncConfig) => `${config.username} ${parts.provider(config).getFileUrl(config)}`

  /** What is known of one file says nothing of another. */
  function turnTo(next: string): void {
    if (next === address) return
    address = next
    known = null
    sent = null
    locked = null
    settled = null
  }

  return {
    addressOf,
    locked: (): EncryptedEnvelope | null => locked && JSON.parse(locked.text),
    async readEnvelope(config: CloudSyncConfig): Promise<EncryptedEnvelope | null> {
      const text = await readText(config)
      try {
        const value: unknown = JSON.parse(text ?? 'null')
        return isEncryptedEnvelope(value) ? value : null
      } catch {
        return null
      }
    },
    /**
     * The file holds all of the planner's data afterwards, and the planner all of the file's. If the user has to say
     * first what becomes of data that were there before, it answers when they were written; else null.
     */
    async run(config: CloudSyncConfig, { firstSync = null, isPlain = false }: Wish = {}): Promise<string | null> {
      turnTo(addressOf(config))
      // The settings may have led to another file and back: what this device had noted of the text is gone then.
      if (readSharedFile(store).isEncrypted === undefined) known = null
      let merged: Merged | null = null
      let at = parts.now()
      /** What was noted before a write in which another device was quicker. */
      let beforeWrite = noBases
      for (let turn = 1; turn <= mostTurns; turn++) {
        const found = await read(config)
        if (turn > 1 && ownWritesIn(found) < ownWritesIn(sent)) {
          const { noteBases, wordBases } = readSharedFile(store)
          remember({
            noteBases: { ...noteBases, ...beforeWrite.noteBases },
            wordBases: { ...wordBases, ...beforeWrite.wordBases },
            lastSent: ownWritesIn(found),
          })
        }
        const shared = readSharedFile(store)
        const mustSeal = !isPlain && (config.encryptionEnabled || staysEncrypted(shared))
        const isSealedRight = found?.opened?.isEncrypted === mustSeal && !lacksWatchword(shared, found.opened.file)
        const isKnown = found !== null && found === known
        known = found
        // A write that failed leaves the file as it was, not as this device wanted it.
        if (!isKnown) settled = null
        if (isKnown && isSealedRight && settled && isSameReading(settled, readPlanner())) return finish()

        const remote = found?.opened?.file ?? null
        const isSameFile = remote !== null && remote.id === shared.id
        // After a write that was refused for nothing, the last merge still holds.
        const last = isSameFile ? serverOptionsFor(shared, remote, parts.deviceId()) : undefined
        if (!isKnown || !merged || !isSameReading(merged.reading, readPlanner())) {
          at = parts.now()
          merged = await mergeAndApply(planner, remote, {
            now: at.getTime(),
            retentionDays: parts.retentionDays(),
            ...last,
            isUnsure: last?.isUnsure || hasOtherWay(store, lastSyncedKey),
            firstSync: readLastSynced(store) ? undefined : firstSync,
            isPlain: !mustSeal,
          })
        }
        if (!merged) return remote?.lastModified ?? null
        const { reading, refusal } = merged
        if (remote && !refusal) {
          remember({ ...basesOf(remote.data, reading, noBases, last?.isUnsure), ...withWritesOf(shared, remote) })
        }
        const file = withWatchwords(signed(merged.file, shared, parts.deviceId()), shared, mustSeal)

        if (!isSealedRight || !remote || (await newsTo(remote, merged, parts.pause)).length > 0) {
          await parts.pause()
          const text = await sealText(file, mustSeal)
          beforeWrite = readSharedFile(store)
          if (!refusal) remember({ ...withSent(beforeWrite, file.data), lastSent: file.writes?.[parts.deviceId()] })
          // The server may keep the text also when it says that it has refused it.
          if (isPlain) remember({ watchword: '' })
          if (mustSeal) remember(noteSent(shared, file))
          parts.onWrite()
          sent = { text, etag: null, opened: { file, isEncrypted: mustSeal, leftOut: {} } }
          if (!(await write(config, found, sent, turn > 1))) {
            await parts.giveWay()
            continue
          }
          known = sent
          remember(noteWritten(file, mustSeal))
        }
        if (refusal) {
          // The file goes on from this planner's words, and they know nothing of what it has beside them.
          remember(basesOf(reading, file.data))
          throw refusal
        }
        const held = known?.opened?.file ?? file
        remember({
          id: held.id,
          ...withWritesOf(readSharedFile(store), held),
          heldAt: at.toISOString(),
          ...basesOf(file.data, readPlanner()),
        })
        settled = reading
        return finish()
      }
      throw new SyncError('PRECONDITION_FAILED', 'Other devices were quicker each time.')
    },
  }
}
