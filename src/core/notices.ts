/** The short notice that every part of the planner may show. `Task` is the one that it offers to follow up, if any. */
export interface UndoToast<Task = never> {
  message: string
  /** Offers to undo what it tells. */
  actionable: boolean
  /** The completed task that it offers to follow up. */
  followUp?: Task
  /** Stays while the pointer or the focus is on it. */
  held?: boolean
  /** Must not be missed: it stays until the user confirms it. */
  stays?: boolean
}

/** A dialog that tells how something in the background has ended. */
export interface SyncNotification {
  type: 'success' | 'info' | 'error'
  title: string
  message: string
  /** Of what it tells, the step of undo: it can be taken back here while it is the newest. */
  step?: object
}
