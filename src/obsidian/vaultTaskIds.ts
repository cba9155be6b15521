/** A 32-bit hash of the text's code units in base 36. */
function titleHash36(text: string): string {
  let hash = 0
  for (let index = 0; index < text.length; index++) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0
  return Math.abs(hash).toString(36)
}

/** The id of a task whose line in the vault carries a block reference. */
export const blockTaskId = (blockId: string) => `obsidian-tl-${blockId}`

/** The id of a task line in a daily note without a block reference. */
export const legacyTaskId = (date: string, rawTitle: string) => `obsidian-${date}-${titleHash36(rawTitle)}`
