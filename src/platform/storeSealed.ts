import { readText, writeText } from './localStore'
import { isSealed, seal } from './secrets'
import { type SecureSlot, secureGet } from './secureStore'

/** As the store has it, or else the iOS shell, which keeps it readable. */
export const readKept = (key: string, slot: SecureSlot) => readText(key) ?? secureGet(slot)

/**
 * Stores a record that was read with its secret sealed, where the shell has given it back or an earlier version has left it
 * readable. What has been stored or removed meanwhile stays so. Answers whether it came from the shell and is stored now.
 */
export async function storeSealed<Name extends string>(
  key: string,
  slot: SecureSlot,
  record: Record<Name, string>,
  name: Name,
): Promise<boolean> {
  const [stored, kept] = [readText(key), readKept(key, slot)]
  if (stored !== null && (!record[name] || isSealed(record[name]))) return false
  const text = JSON.stringify({ ...record, [name]: await seal(record[name]) })
  if (text === stored || readKept(key, slot) !== kept) return false
  try {
    writeText(key, text)
    return stored === null
  } catch {
    // The next reading tries again.
    return false
  }
}
