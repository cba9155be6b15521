/*
 * Gets hold of the folder of notes by one of two routes. Where the desktop shell offers a vault,
 * the shell picks, restores and forgets it, and a wrapper around its calls is handed out.
 * Otherwise the browser's picker is used, and the picked handle is kept in a key database so that
 * it can be restored later. Access that is already held can be checked separately.
 */
import { desktopBridge, isDesktopShell } from '../../platform/bridges'
import {
  canPickFolder,
  type Folder,
  pickFolder,
  queryFolderPermission,
  requestFolderPermission,
} from '../../platform/folders'
import { keyDatabase } from '../../platform/keyDatabase'
import { inFolder } from '../folderThread'
import type { VaultAccess } from './changeNote'
import { createVaultDirectoryHandle, type VaultFolder } from './vaultFolder'

// How the planner comes by the vault: the user shows it once, and the browser or the shell remembers it.

const handles = keyDatabase('tolvane-obsidian', 'handles')
const heldKey = 'vault'

const shellVault = () => (isDesktopShell() ? desktopBridge()?.obsidian : undefined)

export function desktopVaultRoot(): VaultFolder | null {
  const shell = shellVault()
  return shell ? createVaultDirectoryHandle(shell, '', 'vault') : null
}

export const isVaultAccessSupported = () => Boolean(shellVault()) || canPickFolder()

const isFolder = (value: unknown): value is Folder => (value as Folder | undefined)?.kind === 'directory'

/** Null when the user calls it off. */
export async function pickVaultFolder(): Promise<VaultFolder | null> {
  const shell = shellVault()
  // A shell without `pick` counts as called off, since the optional call then gives undefined.
  if (shell) return (await shell.pick?.()) ? desktopVaultRoot() : null
  try {
    const folder = await pickFolder()
    await handles.write(heldKey, folder)
    return folder as VaultFolder
  } catch (error) {
    // The picker rejects with AbortError when its dialog is dismissed. Other failures, also those
    // of the write above, go on to the caller.
    if ((error as Error).name === 'AbortError') return null
    throw error
  }
}

async function restore(ask: (folder: Folder) => Promise<PermissionState>): Promise<VaultFolder | null> {
  const shell = shellVault()
  if (shell) return (await shell.restore?.()) ? desktopVaultRoot() : null
  const folder = await handles.read(heldKey)
  // The kept value is checked first, so with nothing kept `ask` isn't called.
  return isFolder(folder) && (await ask(folder)) === 'granted' ? (folder as VaultFolder) : null
}

/** Never asks the user. */
export const restoreVaultAccess = () => restore(queryFolderPermission)

/** Only right after a press: the browser asks the user where permission has lapsed. */
export const restoreVaultAccessWithPrompt = () =>
  restore(async folder => {
    // A permission that still stands needs no prompt. A request that rejects counts as a refusal,
    // so the restore ends in null.
    if ((await queryFolderPermission(folder)) === 'granted') return 'granted'
    return requestFolderPermission(folder).catch(() => 'denied' as const)
  })

export async function disconnectVault(): Promise<void> {
  const shell = shellVault()
  if (shell) await shell.disconnect?.()
  else await handles.remove(heldKey)
}

export async function checkVaultAccess(access: VaultAccess | null): Promise<'ok' | 'lost'> {
  if (access === 'native') return 'ok'
  if (!access) return 'lost'
  try {
    // Has to come before the permission query, which is meant for the browser's own handles.
    if (access.probe) return (await access.probe()) ? 'ok' : 'lost'
    if ((await queryFolderPermission(access as Folder)) !== 'granted') return 'lost'
    // A granted permission alone doesn't prove that the folder can be reached, so it is touched as
    // well; a rejection ends in the catch.
    await inFolder(access, 'touch', access)
    return 'ok'
  } catch {
    return 'lost'
  }
}
