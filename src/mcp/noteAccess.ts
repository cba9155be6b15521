import type { HeartbeatState } from '../obsidian'

/** The notes of the vault to which goals and projects link. */
export interface NoteAccess {
  /** Who writes them: the vault's plugin or this device. */
  bridgeHeartbeat?: HeartbeatState | null
  /** Null when the vault is out of reach. Without an instant, the text still waits for it. */
  loadNoteDescription(
    path: string,
  ): Promise<{ text: string; lastModified: string | null } | { notFound: true } | { unreadable: string } | null>
  /** `origin`: the text that the edit began with, and `base` its hash. Nothing is written over another one. */
  saveNoteDescription(
    path: string,
    text: string,
    options: { origin: string; base?: string },
  ): Promise<{ refused: 'changed' } | undefined>
}
