import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { isComposing } from '../lib/composition'
import { addLayer, type OpenLayer, topPanel } from './escapeStack'
import { guardUnseen, isLeftBehind } from './unseenButton'

/** For whatever opens above the page: it takes the focus, holds it while it is on top, and closes by Escape. */
export function useLayer(
  panel: RefObject<HTMLElement | null>,
  onClose: () => void,
  { level, letsKeysPass, holdsKeys, coversPage }: Omit<OpenLayer, 'close' | 'panel'> = {},
) {
  const close = useEffectEvent(onClose)
  // Before the effects of what is inside, whose own Escape comes first.
  useLayoutEffect(() => {
    const element = panel.current
    const layer = { level, letsKeysPass, holdsKeys, coversPage, close: () => close() }
    return element ? addLayer({ ...layer, panel: element }) : undefined
  }, [panel, level, letsKeysPass, holdsKeys, coversPage])
  useHeldFocus(panel)
}

/** What had the focus when a panel opened, then what had it when the panel beneath opened: the first may have gone. */
const openersOf = new WeakMap<HTMLElement, ReturnType<typeof sightOf>[]>()

function useHeldFocus(panel: RefObject<HTMLElement | null>) {
  // Read while drawing: a field with autoFocus takes the focus before any effect runs.
  const [openers] = useState(() => {
    const beneath = topPanel()
    return [sightOf(document.activeElement), ...((beneath && openersOf.get(beneath)) ?? [])]
  })

  useEffect(() => {
    const element = panel.current
    if (!element) return
    openersOf.set(element, openers)
    if (topPanel() === element && !element.contains(document.activeElement)) focusFirst(element)
    // In a text area that gets the focus by itself, browsers put the caret before what stands there.
    const field = document.activeElement
    if (field instanceof HTMLTextAreaElement && element.contains(field) && field.selectionEnd === 0) {
      field.setSelectionRange(-1, -1)
      // Only Firefox goes there by itself.
      field.scrollTop = field.scrollHeight
    }

    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Tab' || event.defaultPrevented || isComposing(event)) return
      if (topPanel() === element) keepFocusInside(element, event)
    }
    document.addEventListener('keydown', onKeyDown)
    return () => {
      document.removeEventListener('keydown', onKeyDown)
      const hasFocusFallen = !element.isConnected && document.activeElement === document.body
      if (hasFocusFallen) giveFocusBack(openers)
    }
  }, [panel, openers])
}

const isTouched = () => window.matchMedia('(pointer: coarse)').matches

/** Where it stands, and how much of the page is in sight. */
const sightOf = (element: Element | null) => ({
  element,
  isLeftBehind: element !== null && isLeftBehind(element),
  top: element?.getBoundingClientRect().top,
  width: window.innerWidth,
  height: window.visualViewport?.height ?? window.innerHeight,
})

/** With a finger it is never a field: the keyboard would jump up. */
function focusFirst(panel: HTMLElement) {
  const field = panel.querySelector<HTMLElement>(':is(input:not([type=file]), textarea, select):enabled')
  if (field && !isTouched()) field.focus()
  else panel.focus({ preventScroll: true })
}

function giveFocusBack(openers: ReturnType<typeof sightOf>[]) {
  const before = openers.find(({ element }) => element?.isConnected && element !== document.body)
  const opener = before?.element ?? null
  const panel = topPanel()
  const target = panel && !panel.contains(opener) ? panel : opener
  if (!(target instanceof HTMLElement)) return
  const { top, width, height } = sightOf(target)
  const isKeyboardOpen = isTouched() && width === before?.width && height < before.height
  // What only the keyboard hides is in sight again as it leaves. What the form has moved may be hidden by more.
  target.focus({ preventScroll: before?.isLeftBehind || (isKeyboardOpen && top === before.top) })
  if (before?.isLeftBehind) guardUnseen(target)
}

const tabStops = 'button, input, textarea, select, a[href], summary, [tabindex="0"]'

/** Of radio buttons, Tab reaches only the chosen one. */
const isTabStop = (element: HTMLElement) =>
  element.tabIndex >= 0 && !element.matches(':disabled, [type=radio]:not(:checked)') && element.checkVisibility()

function keepFocusInside(panel: HTMLElement, event: KeyboardEvent) {
  const stops = [...panel.querySelectorAll<HTMLElement>(tabStops)].filter(isTabStop)
  const [leaving, entering] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]]
  const current = document.activeElement
  const isInside = panel.contains(current) && !(event.shiftKey && current === panel)
  if (isInside && current !== leaving) return
  event.preventDefault()
  entering?.focus()
}
