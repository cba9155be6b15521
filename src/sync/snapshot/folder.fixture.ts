import type { SyncData } from '../merge/syncData'
import type { SnapshotIo } from './snapshotFile'
import type { SnapshotTransport } from './transport'

// A folder that an app keeps in step between devices. Each device has its own copy of it, and works on when it is offline.

export class Folder {
  private text: string | null = null
  version = 0
  /** What the app has put beside the file because two devices had written it. */
  copies: string[] = []
  /** Two devices have written at once. */
  hasCrossed = false

  /** `keepsCopies`: else the app throws away one of two texts without a word. */
  constructor(private keepsCopies = true) {}

  /** Brings the file of a device together with that of the others. */
  carry(place: Place): void {
    if (place.isWritten && place.text !== this.text) {
      const isFirst = place.version === this.version
      this.hasCrossed ||= !isFirst
      const isKept = isFirst || this.version % 2 === 0
      const other = isKept ? this.text : place.text
      if (!isFirst && this.keepsCopies && other) this.copies.push(other)
      if (isKept) this.text = place.text
      this.version++
    }
    place.text = this.text
    place.version = this.version
    place.isWritten = false
  }
}

/** The folder on one device. */
export class Place {
  text: string | null = null
  version = 0
  isWritten = false
  encrypts = false
  /** What becomes of a write; how much of the text is stored, and whether the device hears that it was. */
  fate = { stored: 1, isHeard: true }
  reads = 0
  writes = 0
  beforeRead = async (_count: number) => {}

  readonly transport: SnapshotTransport = {
    id: 'direct-access',
    pollMs: 15_000,
    writeThrottleMs: 15_000,
    lastSyncedKey: 'tolvane-direct-access-last-synced',
    stripsHealthLogs: false,
    isSupported: () => true,
    isAvailable: async () => true,
    read: async () => {
      await this.beforeRead(++this.reads)
      return this.text
    },
    write: async text => {
      this.writes++
      const { stored, isHeard } = this.fate
      if (stored > 0) {
        this.text = text.slice(0, text.length * stored)
        this.isWritten = true
      }
      return isHeard
    },
    onChanged: () => () => {},
    kicksOnVisibility: () => true,
    isEnabled: () => true,
    setEnabled: () => {},
    firstRunDecided: () => true,
    encryptsWrites: () => this.encrypts,
  }
}

export const ioOf = (device: string, parts: Pick<SnapshotIo, 'store' | 'planner' | 'now'>): SnapshotIo => ({
  ...parts,
  deviceId: () => device,
  retentionDays: () => 30,
  outgoing: (data: SyncData) => data,
  keepOdd: () => {},
  pause: async () => {},
})
