import { useEffect, useEffectEvent } from 'react'

// What was done has its buttons in the phone's header, which knows nothing of the view beneath.

type HeaderAction = 'check' | 'statistics' | 'add'

const actionEvent = 'tolvane:ruza-mobile-action'

export const sendHeaderAction = (action: HeaderAction) =>
  window.dispatchEvent(new CustomEvent(actionEvent, { detail: { action } }))

/** For the view that stands beneath the header. */
export function useHeaderActions(answers: Partial<Record<HeaderAction, () => void>>) {
  const answer = useEffectEvent((event: Event) => {
    if (event instanceof CustomEvent) answers[event.detail.action as HeaderAction]?.()
  })
  useEffect(() => {
    const listen = (event: Event) => answer(event)
    window.addEventListener(actionEvent, listen)
    return () => window.removeEventListener(actionEvent, listen)
  }, [])
}
