import { readChoice, storeChoice } from '../../core'
import { askPhone, desktopBridge, hasIcloud, isIosShell, isMacDesktopShell, phoneBridge } from '../../platform/bridges'
import { isIcloudDownloadingAnswer } from '../../platform/icloudFiles'
import { askShell, downloadingText, errorText, isDone, messageOf } from '../../platform/shellAnswers'
import { icloudPlace } from '../sharedFile'
import { icloudSwitch } from './switches'
import type { SnapshotTransport } from './transport'

// The file in iCloud Drive, as the iOS shell and the desktop shell on macOS reach it.

const stalledMs = 2 * 60_000

/** Null until the user has switched it, or has said what becomes of data that were there first. */
function readIcloudSyncFlag(): 'true' | 'false' | null {
  const text = readChoice(icloudSwitch)
  return text === 'true' || text === 'false' ? text : null
}

export const isIcloudSyncEnabled = () => readIcloudSyncFlag() !== 'false'

export const setIcloudSyncEnabled = (on: boolean) => storeChoice(icloudSwitch, String(on))

const isYes = (answer: unknown, member: 'ok' | 'available') =>
  (answer as Record<string, unknown> | null)?.[member] === true

const onPhone = {
  isAvailable: async () => isYes(askPhone('iCloudAvailable'), 'available'),
  read: (lastDownloaded?: true) =>
    // The shell refuses a value that it doesn't expect.
    (lastDownloaded ? phoneBridge()?.readICloudSync?.(lastDownloaded) : phoneBridge()?.readICloudSync?.()) ?? null,
  async write(text: string): Promise<boolean> {
    const answer = askPhone('writeICloudSync', text)
    if (!isYes(answer, 'ok')) console.error('iCloud write failed:', answer)
    return isYes(answer, 'ok')
  },
}

interface TransportParts {
  now(): number
}

export function createIcloudTransport({ now }: TransportParts): SnapshotTransport {
  /** Since when the phone has answered nothing but that it is fetching the file. */
  let downloadingSince: number | null = null

  /** A phone may fetch for ever: what it has fetched last is better than nothing. */
  function readPhone(): string | null {
    const text = onPhone.read()
    if (!isIcloudDownloadingAnswer(text)) {
      downloadingSince = null
      return text
    }
    downloadingSince ??= now()
    const waitedMs = now() - downloadingSince
    const last = waitedMs < stalledMs ? null : onPhone.read(true)
    if (!last || isIcloudDownloadingAnswer(last)) return downloadingText
    console.warn(
      `[icloud] download stalled for ${Math.round(waitedMs / 1000)} s; merging into the last downloaded copy`,
    )
    return last
  }

  return {
    id: 'icloud',
    pollMs: 15_000,
    writeThrottleMs: 5_000,
    lastSyncedKey: icloudPlace,
    stripsHealthLogs: true,
    isSupported: hasIcloud,
    isAvailable: async () => (isIosShell() ? onPhone.isAvailable() : isMacDesktopShell()),
    async read() {
      try {
        return await askShell(() => (isIosShell() ? readPhone() : (desktopBridge()?.readICloud?.() ?? null)))
      } catch (error) {
        return errorText(messageOf(error))
      }
    },
    write: text => (isIosShell() ? onPhone.write(text) : isDone(() => desktopBridge()?.writeICloud?.(text))),
    onChanged: listener => (isIosShell() ? undefined : desktopBridge()?.onICloudChanged?.(listener)) ?? (() => {}),
    kicksOnVisibility: isMacDesktopShell,
    isEnabled: isIcloudSyncEnabled,
    setEnabled: setIcloudSyncEnabled,
    firstRunDecided: () => readIcloudSyncFlag() !== null,
  }
}

export const icloudTransport = createIcloudTransport({ now: Date.now })
