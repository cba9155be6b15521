/*
 * Gives the dial's items to the keyboard and to screen readers as a listbox that holds focus
 * itself and points to the active option by id. Keys reach it in two ways: from its own handler
 * while it has focus, and from a document listener otherwise, which moves focus here once a key
 * has had an effect. The selection lives with the parent; this component only asks for changes.
 */
import { type KeyboardEvent, type RefObject, useEffect, useEffectEvent, useMemo, useState } from 'react'
import { topPanel, useEscape } from '../../../ui/escapeStack'
import { useTranslation } from '../../../ui/useTranslation'
import { type DialItem, isFrame, stepItem } from '../dialItems'
import { type DialWords, describeDialItem } from '../dialTexts'
import type { PopupItem } from './useDialSelection'

interface DialListboxProps {
  ref: RefObject<HTMLDivElement | null>
  items: DialItem[]
  selected: DialItem | null
  words: DialWords
  select(item: DialItem | null): void
  selectDefault(): void
  open(item: PopupItem): void
  /** Something lies above the dial. */
  hasPopup: boolean
}

/**
 * Whitespace is not allowed in an element's id, so each run of it becomes one underscore: "a b"
 * gives "dial-opt-a_b". The option and aria-activedescendant must both use this function to match.
 */
const optionId = ({ id }: DialItem) => `dial-opt-${String(id).replace(/\s+/g, '_')}`

/** The same items for the keyboard and for screen readers. */
export function DialListbox({ ref, items, selected, words, select, selectDefault, open, hasPopup }: DialListboxProps) {
  const { t } = useTranslation()
  const { formatTime } = words
  const [isFocused, setFocused] = useState(false)
  // Registered only while there is a selection to clear, so Escape is otherwise left to others,
  // such as an open popup.
  useEscape(isFocused && selected !== null && !hasPopup, () => select(null))
  // How long something still lasts is told of the chosen item only: for all of them, it would be written anew each minute.
  const lasting = useMemo(
    () => items.map(item => describeDialItem(item, { t, formatTime, nowMin: null })),
    [items, t, formatTime],
  )

  /** Answers whether the key has done something. */
  function press(key: string): boolean {
    const [first, last] = [items[0], items.at(-1)]
    // With no items, the key keeps its usual effect.
    if (!first || !last) return false
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      // Without a selection, either arrow picks the default item instead of stepping.
      if (selected) select(stepItem(items, selected.id, key === 'ArrowDown' ? 1 : -1))
      else selectDefault()
    } else if (key === 'Home') select(first)
    else if (key === 'End') select(last)
    else return false
    return true
  }
  function onKeyDown(event: KeyboardEvent) {
    if (event.ctrlKey || event.metaKey || event.altKey) return
    // Frames cannot be opened: on them Enter and Space fall through to press, which does not know
    // them, and the event goes on untouched.
    const opens = (event.key === 'Enter' || event.key === ' ') && selected && !isFrame(selected)
    if (opens) open(selected)
    else if (!press(event.key)) return
    event.preventDefault()
    event.stopPropagation()
  }
  // The listener is attached once, yet sees the current items and selection through the effect
  // event.
  const onPageKey = useEffectEvent((event: globalThis.KeyboardEvent) => {
    if (event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return
    // If there is no top panel at all, the dial counts as covered too.
    const isCovered = hasPopup || !topPanel()?.contains(ref.current)
    // The order matters, as press changes the selection: it runs last, once all else allows it.
    // When the listbox has focus, onKeyDown is in charge.
    if (isCovered || document.activeElement === ref.current || !press(event.key)) return
    event.preventDefault()
    ref.current?.focus()
  })
  useEffect(() => {
    const listen = (event: globalThis.KeyboardEvent) => onPageKey(event)
    document.addEventListener('keydown', listen)
    return () => document.removeEventListener('keydown', listen)
  }, [])

  return (
    <div
      ref={ref}
      role="listbox"
      aria-label={t('dial.blockList')}
      tabIndex={items.length > 0 ? 0 : -1}
      aria-activedescendant={selected ? optionId(selected) : undefined}
      onKeyDown={onKeyDown}
      onFocus={() => {
        setFocused(true)
        selectDefault()
      }}
      onBlur={() => {
        setFocused(false)
        // An open popup may take the focus, and the selection has to outlast that.
        if (!hasPopup) select(null)
      }}
      className="pointer-events-none absolute inset-[7.6%] rounded-full outline-offset-0 focus-visible:outline-2 focus-visible:outline-white/40"
    >
      {items.map((item, place) => (
        <div
          key={optionId(item)}
          id={optionId(item)}
          role="option"
          tabIndex={-1}
          aria-selected={item.id === selected?.id}
          className="sr-only"
        >
          {item.id === selected?.id ? describeDialItem(item, words) : lasting[place]}
        </div>
      ))}
    </div>
  )
}
