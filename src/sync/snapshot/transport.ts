/** A way to one file that something outside this page carries between devices. */
export interface SnapshotTransport {
  id: 'icloud' | 'direct-access'
  /** How often the file is looked at. */
  pollMs: number
  /** The least time between two writes. */
  writeThrottleMs: number
  /** Where the store keeps when this device last read the file. What else it knows of the file stands beside it. */
  lastSyncedKey: string
  /** Whether the logs of habits that a health app keeps stay on this device. */
  stripsHealthLogs: boolean
  /** Whether this platform has such a way at all. */
  isSupported(): boolean
  /** Whether the file can be read and written now. */
  isAvailable(): Promise<boolean>
  /** The file's text; null when there is none; `{"downloading": true}` while it is fetched, `{"error": "…"}` when that fails. */
  read(): Promise<string | null>
  /** Whether the whole text has been stored. */
  write(text: string): Promise<boolean>
  /** Tells when the file may have changed. Returns the function that ends it. */
  onChanged(listener: () => void): () => void
  kicksOnVisibility(): boolean
  /** The switch of this device. */
  isEnabled(): boolean
  setEnabled(on: boolean): void
  /** Whether the user has said what becomes of data that were there before this device. */
  firstRunDecided(): boolean
  /** Whether a plain file is to be encrypted. */
  encryptsWrites?(): boolean
}
