import type { CloudSyncConfig } from '../webdav/providers'

// What stands in the form and isn't saved. It outlives the form: whoever leaves it by Escape finds it all again.

export interface CloudSyncDraft {
  /** Of the stored settings, what the user has changed. */
  changes: Partial<CloudSyncConfig>
  passphrase: string
  confirmation: string
  isSaving: boolean
  /** Why it could not be saved. */
  error: string | null
}

export const emptyDraft: CloudSyncDraft = {
  changes: {},
  passphrase: '',
  confirmation: '',
  isSaving: false,
  error: null,
}
