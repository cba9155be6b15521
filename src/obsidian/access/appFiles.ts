import { ask } from './phoneNotes'
import type { VaultFolder } from './vaultFolder'

// Small files in a hidden folder of the vault, by which planner and plugin find each other.

/** Null when it isn't there or can't be read. */
export async function readVaultAppFile(root: VaultFolder, folder: string, name: string): Promise<string | null> {
  try {
    const file = await (await root.getDirectoryHandle(folder)).getFileHandle(name)
    return await (await file.getFile()).text()
  } catch {
    return null
  }
}

export async function writeVaultAppFile(root: VaultFolder, folder: string, name: string, text: string): Promise<void> {
  const place = await root.getDirectoryHandle(folder, { create: true })
  const writer = await (await place.getFileHandle(name, { create: true })).createWritable()
  await writer.write(text)
  await writer.close()
}

export const readHeartbeatNative = (): string | null => ask('getHeartbeat') ?? null
