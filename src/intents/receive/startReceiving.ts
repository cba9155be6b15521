/*
 * Keeps four loops going, for the event folders, the sync server, the direct access folder and the
 * copies of its event file. Each is made by poll, which looks, waits and looks again, and can be
 * run early. The folders and direct access go through receiveAll, the server through
 * drainSyncServer, and all share one world with one record of what was handled. startReceiving
 * starts everything and returns the function that ends it.
 */
import { onForeground } from '../../core'
import { observedStore, readText, removeText, writeText } from '../../platform/localStore'
import { runAfter } from '../../platform/pageTime'
import { messageOf } from '../../platform/shellAnswers'
import { directAccessTransport } from '../../sync'
import { createVaultClient, getVaultConnection, isIntentDrainAllowed, VaultError } from '../../syncServer'
import { isDirectAccessIntentsActive, isIcloudIntentsActive, isVaultIntentsActive } from '../deliver/intentTargets'
import { startSending } from '../deliver/sendIntents'
import type { EventFolder } from '../folders/eventFolder'
import { eventSetFile } from '../folders/eventSetFile'
import { openIcloudFolder } from '../folders/icloudFolder'
import { FolderError, forgetRefusal, openWebdavFolder } from '../folders/webdavFolder'
import { inTurn } from '../inTurn'
import {
  defaultIntentConfig,
  hasWebdavLogin,
  intentRetentionMs,
  readIntentConfig,
  readStoredIntentConfig,
  readVaultIntentsConfig,
} from '../intentConfig'
import { ensureVaultIntentsKey, ensureWebdavIntentsKey, loadVaultIntentsKey, vaultPlaceOf } from '../keys/intentKeys'
import { sharedEvents } from './directAccess'
import { collectIntentFiles, eventFiles } from './eventFiles'
import { handledEvents } from './handledEvents'
import { receiveAll } from './receiveAll'
import { giveUpEarly, logTrouble, type ReceivingWorld, type World } from './receiveEvent'
import { drainSyncServer } from './syncServer'

// When this device looks for events, in each way that is switched on.

const minute = 60_000
const day = 24 * 60 * minute
/** While the first exchange with the sync server is awaited. Asking costs nothing, and an event may have been told. */
const gateMs = 1000

/** Up to where an earlier version has read. It says nothing of any other place. */
const boundKey = 'tolvane-intent-cursor'
const sharedBoundKey = 'tolvane-direct-access-intent-cursor'
const lastCleanUpKey = 'tolvane-intent-gc-last-run'

async function openFolders(): Promise<EventFolder[]> {
  const config = await readIntentConfig()
  return [
    ...(hasWebdavLogin(config) ? [openWebdavFolder(config)] : []),
    ...(isIcloudIntentsActive() ? [openIcloudFolder(config)] : []),
  ]
}

async function readFolders(world: World): Promise<void> {
  const bound = readText(boundKey)
  const folders = await openFolders()
  const failures: unknown[] = []
  for (const folder of folders) {
    // A folder that fails is put aside, so the others are still read.
    await receiveAll(eventFiles(folder, intentRetentionMs(), bound), world).catch(error => failures.push(error))
  }
  for (const error of failures) {
    console.warn('[intent] poll error:', messageOf(error))
    // The user alone can mend that.
    if (error instanceof FolderError && error.status === 401) logTrouble(world, messageOf(error))
  }
  // A folder that failed may not have its place recorded yet and needs the bound next time.
  // Without any folder nothing has used it, so it stays as well.
  if (folders.length > 0 && failures.length === 0) removeText(boundKey)
}

/** Once a day. */
async function cleanUp(world: World): Promise<void> {
  const now = Date.now()
  // The distance counts in both directions, so a last run that lies more than a day ahead, after
  // the clock was set back, doesn't block the cleaning.
  if (Math.abs(now - Date.parse(readText(lastCleanUpKey) ?? '1970-01-01')) < day) return
  // Written before the work, so a run that fails midway is tried again only after a day.
  writeText(lastCleanUpKey, new Date(now).toISOString())
  const oldest = now - intentRetentionMs()
  const ended = await handledEvents.doneBefore(oldest)
  for (const folder of await openFolders()) {
    await collectIntentFiles(folder, ended).catch(error => console.warn('[intent-gc] error:', messageOf(error)))
  }
  // This reads and logs the waiting events from their notes, so it comes before prune, which
  // deletes old notes.
  await giveUpEarly(oldest, world)
  await handledEvents.prune()
}

async function askSyncServer(world: World): Promise<void> {
  const connection = isVaultIntentsActive() ? await getVaultConnection() : null
  if (!connection) return
  await ensureVaultIntentsKey()
  try {
    await drainSyncServer(
      {
        client: createVaultClient(connection),
        accountId: connection.accountId,
        place: vaultPlaceOf(connection),
        loadKey: loadVaultIntentsKey,
        store: observedStore,
      },
      world,
    )
  } catch (error) {
    // A rate limit counts as a quiet pass, and the next one comes after the usual interval. Other
    // errors go on to poll, which logs them.
    if (!(error instanceof VaultError && error.code === 'RATE_LIMITED')) throw error
  }
}

const isFolderThere = async () => isDirectAccessIntentsActive() && (await directAccessTransport.isAvailable())

async function readSharedEvents(world: World): Promise<void> {
  if (!(await isFolderThere())) return
  const { path, name, encrypt } = directAccessTransport.getSnapshot()
  if (encrypt) await ensureWebdavIntentsKey()
  await receiveAll(sharedEvents(eventSetFile, `directAccess ${path ?? name}`, readText(sharedBoundKey)), world)
  // Reached only when receiveAll didn't throw, so a failed listing keeps the bound for the next
  // try.
  removeText(sharedBoundKey)
}

function folderInterval(): number {
  const { foregroundInterval, backgroundInterval } = readStoredIntentConfig() ?? defaultIntentConfig
  return document.hidden ? backgroundInterval : foregroundInterval
}

/** Looks at once, and again and again. */
function poll(look: () => Promise<void>, interval: () => number) {
  let cancel = () => {}
  let isOver = false
  const run = inTurn(async () => {
    // A run from outside replaces the one that was waiting, so a loop has no second timer.
    cancel()
    if (isOver) return
    const isAllowed = isIntentDrainAllowed()
    if (isAllowed) await look().catch(error => console.warn('[intent] poll error:', messageOf(error)))
    // Asked again because the loop may have ended during the look. The interval is worked out
    // after each pass, so a hidden page or a changed setting counts from the next wait on.
    if (!isOver) cancel = runAfter(run, isAllowed ? interval() : gateMs)
  })
  run()
  return {
    run,
    end() {
      isOver = true
      cancel()
    },
  }
}

/**
 * Does nothing before startReceiving and after its end. drainVaultIntents looks it up at each
 * call, so its callers needn't know which state holds.
 */
let drain = async () => {}

/** The sync server has told that something is there. */
export const drainVaultIntents = () => drain()

/** Takes events in, and sends what waits. Returns the function that ends it. */
export function startReceiving(parts: ReceivingWorld): () => void {
  const world = { ...parts, handled: handledEvents }
  forgetRefusal()
  const folders = poll(async () => {
    // Failures of single folders are logged inside and not thrown, so the cleaning still follows
    // them.
    await readFolders(world)
    await cleanUp(world)
  }, folderInterval)
  const server = poll(
    () => askSyncServer(world),
    () => (readVaultIntentsConfig()?.pollIntervalMinutes ?? 2) * minute,
  )
  const shared = poll(
    () => readSharedEvents(world),
    () => directAccessTransport.pollMs,
  )
  const copies = poll(
    async () => {
      if (await isFolderThere()) await eventSetFile.takeInCopies()
    },
    () => 10 * minute,
  )
  // The copies are left out, so they keep to their ten minutes when the app comes to the
  // foreground.
  const polls = [folders, server, shared]
  drain = server.run
  const ends = [
    ...polls.map(({ end }) => end),
    copies.end,
    directAccessTransport.onChanged(shared.run),
    onForeground(() => {
      for (const { run } of polls) run()
    }),
    startSending(),
  ]
  return () => {
    drain = async () => {}
    for (const end of ends) end()
  }
}
