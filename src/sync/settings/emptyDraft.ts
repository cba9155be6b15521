import type { CloudSyncConfig } from '../webdav/providers'

// What stands in the form and isn't saved. It outlives the form: whoever leaves it by Escape finds it all again.

export interface CloudSyncDraft {
  /** What the user has changed of the stored settings. */
  changes: Partial<CloudSyncConfig>
  passphrase: string
  confirmation: string
  isSaving: boolean
  /** Why the settings could not be saved. */
  error: string | null
}

export const emptyDraft: CloudSyncDraft = {
  changes: {},
  passphrase: '',
  confirmation: '',
  isSaving: false,
  error: null,
}
