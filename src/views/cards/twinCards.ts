import type { SyntheticEvent } from 'react'
import type { TaskId } from '../../tasks'

// A task with a deadline has two cards, one in the inbox and one on its day. Its notes and its picker open only
// on the card that was used last.

let inInbox: { id: TaskId; card: Element } | null = null

/** For the element of either card. */
export function twinCard(id: TaskId, place: 'inbox' | 'day') {
  function note({ currentTarget }: SyntheticEvent) {
    inInbox = place === 'inbox' ? { id, card: currentTarget } : null
  }
  // Keys raise only the click, a long press only its beginning.
  return { onPointerDownCapture: note, onClickCapture: note }
}

export const isUsedInInbox = (id: TaskId) => inInbox?.id === id && inInbox.card.isConnected
