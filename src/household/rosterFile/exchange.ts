import { isIcloudDownloadingAnswer } from '../../platform/icloudFiles'
import type { UserRosterEntry } from '../roster'
import { missingIn, type RosterFile, readRosterFile, rosterFileText } from './rosterFile'

/** One place where the roster's file stands. */
interface RosterPlace {
  /** Null when there is no file. Fails when nobody can tell. */
  read(): Promise<string | null>
  /** Fails when the file was not written. */
  write(text: string): Promise<void>
  /** Whether it is this device's turn to write what the file lacks. */
  mayWrite?(missing: string): boolean
}

/** Makes the people of a file part of the planner in one turn, and answers everybody. */
export type JoinRoster = (file: RosterFile) => UserRosterEntry[]

/** Brings the roster and a file together. Fails when the file could not be read or written. */
export async function exchangeRoster({ read, write, mayWrite }: RosterPlace, join: JoinRoster): Promise<void> {
  const text = await read()
  if (isIcloudDownloadingAnswer(text)) return
  const file = readRosterFile(text)
  const users = join(file)
  const missing = missingIn(file, users)
  if (missing && mayWrite?.(missing) !== false) await write(rosterFileText(users, new Date()))
}
