/** What has become of a round. */
export interface RoundResult {
  /** How many rows of other devices have changed this planner. */
  applied: number
  skipped: number
  skippedEntityIds: string[]
  /** The server is left alone for now; another round follows by itself after this time. */
  throttled?: true
  suppressed?: true
  direction?: 'pull'
  reason?: string | null
  pushSuppressed?: true
  retryInMs?: number
  retryPending?: true
  /** What has gone wrong, and its code for the user's text. */
  error?: string
  code?: string
}
