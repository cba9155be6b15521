/*
 * Shows a button that toggles a list of actions, placed beside it in fixed position. The button's
 * component holds the open state and watches for presses, scrolling and resizing elsewhere. The
 * list exists only while open: on mounting it measures itself, takes its place and focuses the
 * first enabled entry. Escape, Tab, the back gesture and a choice go through one `close`, which
 * also returns the focus to the button, while an event from outside only hides the list.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useEscape } from './escapeStack'
import { IconButton } from './IconButton'
import { stepThrough } from './stepThrough'
import { useBackUnderFinger } from './useHistoryBackClose'

interface MenuItem {
  /**
   * Also the key of its row, so no two entries of one menu may share it.
   */
  label: string
  icon?: ReactNode
  danger?: boolean
  disabled?: boolean
  onSelect(): void
}

interface MenuProps {
  /** The name of the button. */
  label: string
  listLabel?: string
  icon: ReactNode
  items: MenuItem[]
}

/** An icon button that opens a list of actions. */
export function Menu({ label, listLabel = label, icon, items }: MenuProps) {
  const [isOpen, setOpen] = useState(false)
  const frame = useRef<HTMLDivElement>(null)
  const trigger = useRef<HTMLButtonElement>(null)

  useEffect(() => {
    if (!isOpen) return
    const closeFromOutside = (event: Event) => {
      // The frame holds both button and list. A press on the button is left to its own click, or
      // it would close here and open again at once.
      if (!(event.target instanceof Node && frame.current?.contains(event.target))) setOpen(false)
    }
    const outside = ['pointerdown', 'scroll', 'resize']
    // Listening in the capture phase is needed because the scrolling of an inner element doesn't
    // bubble up to the window.
    for (const type of outside) window.addEventListener(type, closeFromOutside, true)
    return () => {
      for (const type of outside) window.removeEventListener(type, closeFromOutside, true)
    }
  }, [isOpen])

  const close = () => {
    setOpen(false)
    trigger.current?.focus()
  }

  return (
    <div ref={frame} className="inline-block">
      <IconButton
        ref={trigger}
        label={label}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        {icon}
      </IconButton>
      {isOpen && <MenuList label={listLabel} items={items} trigger={trigger.current} close={close} />}
    </div>
  )
}

interface MenuListProps extends Pick<MenuProps, 'label' | 'items'> {
  trigger: HTMLElement | null
  close(): void
}

function MenuList({ label, items, trigger, close }: MenuListProps) {
  const list = useRef<HTMLDivElement>(null)
  useEscape(true, close)
  useBackUnderFinger(true, close)

  // Runs before the browser paints, so the list is never seen in a wrong place.
  useLayoutEffect(() => {
    if (!list.current || !trigger) return
    placeBeside(list.current, trigger.getBoundingClientRect())
    // Scrolling the page to the entry would count as scrolling outside and close the menu.
    itemsOf(list.current)[0]?.focus({ preventScroll: true })
  }, [trigger])

  const onKeyDown = (event: KeyboardEvent<HTMLDivElement>) => {
    // Steps that `stepThrough` has handled end here. Tab closes, and its default is prevented so
    // that the focus stays on the button.
    if (stepThrough(itemsOf(event.currentTarget), event) || event.key !== 'Tab') return
    event.preventDefault()
    close()
  }

  return (
    <div
      ref={list}
      role="menu"
      aria-label={label}
      tabIndex={-1}
      onKeyDown={onKeyDown}
      className="fixed z-menu w-max max-w-[calc(100vw-8px)] min-w-44 animate-appear rounded-lg border bg-surface p-1 shadow-float"
    >
      {items.map(item => (
        <button
          key={item.label}
          type="button"
          role="menuitem"
          tabIndex={-1}
          disabled={item.disabled}
          onClick={() => {
            // Closing comes first: the focus is back on the button before the action runs, so an
            // action that moves the focus has the last word.
            close()
            item.onSelect()
          }}
          className={`flex min-h-touch w-full items-center gap-3 rounded-md px-3 py-1.5 text-left leading-snug each:shrink-0 -outline-offset-2 hover:bg-well disabled:text-soft ${item.danger ? 'text-red' : ''}`}
        >
          {item.icon}
          {item.label}
        </button>
      ))}
    </div>
  )
}

const itemsOf = (list: HTMLElement) => [...list.querySelectorAll<HTMLElement>('[role=menuitem]:not([disabled])')]

/** Below the button and flush with its right side, or above it near the foot of the window. */
function placeBeside(list: HTMLElement, button: DOMRect) {
  const gap = 4
  // In a window 800 high, a button from 660 to 700 and a list of 120 would need 824, so the list
  // goes above, at 660 - 4 - 120 = 536.
  const hasRoomBelow = button.bottom + gap + list.offsetHeight <= window.innerHeight
  list.style.top = `${hasRoomBelow ? button.bottom + gap : Math.max(gap, button.top - gap - list.offsetHeight)}px`
  // A button ending at 100 with a list 176 wide would give -76, so the list starts at 4 instead.
  list.style.left = `${Math.max(gap, button.right - list.offsetWidth)}px`
}
