import { type RootKey, readRootKey, removeRootKey } from './rootKeySlot'

// The key from which the keys of all rows are made. The page has one; it comes back after a reload.

let held: RootKey | null = null

export const heldRootKey = () => held

export function holdRootKey(rootKey: RootKey): void {
  held = rootKey
}

/** Takes the key that this device has kept. Answers whether there was one. */
export async function loadDbRootKeyMigrating(): Promise<boolean> {
  held ??= await readRootKey()
  return held !== null
}

export async function forgetDbRootKey(): Promise<void> {
  held = null
  await removeRootKey()
}
