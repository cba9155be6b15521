import type { SyncFile } from '../roundSteps'
import type { SharedFile } from '../sharedFile'

// Whoever stores an encrypted file can put a plain one in its place, and have the devices go on with that. So an encrypted
// file holds a random word, which only those know who can open it. A device follows a plain file if that holds the word, too:
// then the encryption was ended by somebody who could open the file. From there on everybody may have read the word, so
// encryption that begins again adds a new one. The earlier ones stay in the list, for devices that were away.

/** A device that was away for longer adds its own word again. */
const mostWords = 100

const wordsIn = ({ watchwords }: SyncFile): string[] =>
  Array.isArray(watchwords) ? watchwords.filter(word => typeof word === 'string') : []

const holds = (file: SyncFile, word = '') => word !== '' && wordsIn(file).includes(word)

/** What a device remembers before it tries to open an encrypted text. */
export const noteSealed = ({ isEncrypted }: SharedFile): Partial<SharedFile> =>
  isEncrypted ? {} : { isEncrypted: true, isLocked: true }

/** What it remembers of a text that it has opened. */
export function noteOpened(known: SharedFile, file: SyncFile, isEncrypted: boolean): Partial<SharedFile> {
  const { watchword } = known
  const last = wordsIn(file).at(-1)
  const isFamiliar = holds(file, watchword)
  if (isEncrypted) {
    // Others may have read the words of an old text that was put back.
    const isTaken = isFamiliar || watchword === undefined
    return { isEncrypted, isLocked: undefined, watchword: isTaken ? (last ?? '') : watchword }
  }
  if (known.isEncrypted && !known.isLocked && !isFamiliar) return {}
  const hasEnded = (watchword ?? last) !== undefined
  return { isEncrypted, isLocked: undefined, watchword: hasEnded ? '' : undefined }
}

/** What it remembers before it sends an encrypted text, whose answer may get lost: where a new word is due, this is it. */
export const noteSent = ({ watchword }: SharedFile, file: SyncFile): Partial<SharedFile> =>
  watchword === '' ? { watchword: wordsIn(file).at(-1) } : {}

/** What it remembers of a text that it has written. */
export const noteWritten = (file: SyncFile, isEncrypted: boolean): Partial<SharedFile> => ({
  isEncrypted,
  isLocked: undefined,
  ...(isEncrypted && { watchword: wordsIn(file).at(-1) }),
})

/** The file stays encrypted, and has to be written for the sake of its words alone. */
export const lacksWatchword = (known: SharedFile, file: SyncFile) =>
  known.isEncrypted === true && !holds(file, known.watchword)

/** What has come of merging with the file that stands there, as this device writes it. */
export function withWatchwords(file: SyncFile, { watchword }: SharedFile, isEncrypted: boolean): SyncFile {
  const words = new Set(wordsIn(file))
  if (watchword) words.add(watchword)
  if (isEncrypted && !holds(file, watchword)) words.add(crypto.randomUUID())
  return { ...file, watchwords: words.size > 0 ? [...words].slice(-mostWords) : undefined }
}
