import type { Delivery } from '../deliver/delivery'

/** A folder in which each event is a file of its own. */
export interface EventFolder {
  name: 'webdav' | 'icloud'
  /** Names the server, the account and the folder: what is known of one says nothing of another. */
  place: string
  /** The names of its files; none when there is no folder yet. Fails when nobody can tell. */
  list(): Promise<string[]>
  /** Null when the file is gone, or has yet to arrive on this device. */
  read(name: string): Promise<string | null>
  write(name: string, text: string): Promise<Delivery>
  remove(name: string): Promise<void>
}
