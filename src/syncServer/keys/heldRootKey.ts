import { noteStoredKey, type RootKey, removeRootKey } from './rootKeySlot'

// The key from which the keys of all rows are made. The page has one.

let held: RootKey | null = null

export const heldRootKey = () => held

export function holdRootKey(rootKey: RootKey): void {
  held = rootKey
}

/** Notes the present key, and answers the function that puts it back: a key that could not be stored is in this page alone. */
export async function noteRootKey(): Promise<() => Promise<void>> {
  const noted = held
  const storeAgain = await noteStoredKey()
  return async () => {
    held = noted
    await storeAgain()
  }
}

export async function forgetDbRootKey(): Promise<void> {
  held = null
  await removeRootKey()
}
