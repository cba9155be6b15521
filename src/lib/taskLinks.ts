import { plainLinkTitle } from './titleText'

// Links from one task to another, written into notes as markdown.

export const taskLinkPrefix = 'tolvane://task?id='

/** Raised on the window with `{ id }` when a task link is followed. */
export const peekTaskEvent = 'tolvane:peek-task'

export function taskMarkdownLink(task: { id: string | number; title: string }): string {
  const label = plainLinkTitle(task.title).replace(/[[\]]/g, '').trim()
  // A ")" would end the link early.
  const id = encodeURIComponent(task.id).replaceAll(')', '%29')
  return `[${label || '…'}](${taskLinkPrefix}${id})`
}

/** Opens the linked task in a peek, in place of whatever the click would have done. */
export function openTaskPeek(event: Pick<Event, 'preventDefault' | 'stopPropagation'>, id: string | number): void {
  event.preventDefault()
  event.stopPropagation()
  window.dispatchEvent(new CustomEvent(peekTaskEvent, { detail: { id } }))
}
