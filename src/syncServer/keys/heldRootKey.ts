import { type RootKey, removeRootKey } from './rootKeySlot'

// The key from which the keys of all rows are made. The page has one.

let held: RootKey | null = null

export const heldRootKey = () => held

export function holdRootKey(rootKey: RootKey): void {
  held = rootKey
}

export async function forgetDbRootKey(): Promise<void> {
  held = null
  await removeRootKey()
}
