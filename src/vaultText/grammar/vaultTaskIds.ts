// How tasks of a vault are told apart, on every device alike.

/** A 32-bit hash of the text's code units in base 36. */
export function titleHash36(text: string): string {
  let hash = 0
  for (let index = 0; index < text.length; index++) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0
  return Math.abs(hash).toString(36)
}

export const normalizeNotePath = (path: string) => path.normalize('NFC').replaceAll('\\', '/').replace(/^\/+/, '')

/**
 * What a line's reference is made of: the same eight characters wherever the line is first seen. The note's key is the
 * date of a daily note, and the path of any other.
 */
export function computeBlockId(noteKey: string, rawTitle: string): string {
  let hash = 14695981039346656037n
  for (const byte of new TextEncoder().encode(`${noteKey}\0${rawTitle.normalize('NFC').trim()}`)) {
    hash = BigInt.asUintN(64, (hash ^ BigInt(byte)) * 1099511628211n)
  }
  return (hash % 36n ** 8n).toString(36).padStart(8, '0')
}

/** The id of a task whose line in the vault carries a block reference. */
export const blockTaskId = (blockId: string) => `obsidian-tl-${blockId}`

/** The id of a task line in a daily note without a block reference. */
export const legacyTaskId = (date: string, rawTitle: string) => `obsidian-${date}-${titleHash36(rawTitle)}`

/** The id of a task line without a block reference in a note that is no daily note. */
export const noteTaskId = (notePath: string, rawTitle: string) =>
  `obsidian-note-${titleHash36(normalizeNotePath(notePath))}-${titleHash36(rawTitle)}`

/** What a task that is added in the planner is known by before its line stands in that day's note. */
export function vaultTaskIdentity(rawTitle: string, date: string, isTaken: (taskId: string) => boolean) {
  let blockId = computeBlockId(date, rawTitle)
  // The same title twice on one day is two tasks.
  while (isTaken(blockTaskId(blockId))) blockId = computeBlockId(date, `${rawTitle}\0${crypto.randomUUID()}`)
  return {
    id: blockTaskId(blockId),
    importSource: 'obsidian',
    obsidianRawTitle: rawTitle,
    obsidianFileDate: date,
    obsidianBlockId: blockId,
  }
}
