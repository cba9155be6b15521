import type { TodoistErrorCode } from '../todoistTypes'

export class TodoistError extends Error {
  constructor(
    readonly code: TodoistErrorCode,
    /** How long Todoist wants to be left alone. */
    readonly pauseMs = 0,
  ) {
    super(code)
  }
}
