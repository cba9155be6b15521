/*
 * Draws the menu that sets or clears a task's deadline, either inside its container or through a
 * portal over the whole page. `DeadlinePicker` decides which and measures the place, while
 * `DeadlineMenu` shows quick choices and can swap them for a month in the same panel. Choices are
 * written through the app context, then `onClose` is called. The picker doesn't hide itself: it
 * stays until its owner stops rendering it.
 */
import { CalendarDays, ChevronLeft, X } from 'lucide-react'
import {
  type CSSProperties,
  type MouseEvent,
  type ReactNode,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { createPortal } from 'react-dom'
import { useAppContext } from '../../core'
import { addDays, toDateKey } from '../../lib/civilDate'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import type { TaskId } from '../../tasks'
import { Button } from '../../ui/Button'
import { useLanguage } from '../../ui/useLanguage'
import { useLayer } from '../../ui/useLayer'
import { useTranslation } from '../../ui/useTranslation'
import { MenuRow } from '../fields/FieldMenu'
import { MonthGrid } from './MonthGrid'
import { isTooLow, menuPosition, monthPosition, type WindowSize } from './placement'

interface DeadlinePickerProps {
  taskId: TaskId
  currentDeadline: string | null | undefined
  onClose(): void
  /** Lies over the whole page, for lists that scroll or cut off what hangs out of them. */
  portal?: boolean
}

const windowSize = (): WindowSize => ({ width: window.innerWidth, height: window.innerHeight })

/** The menu of a deadline button. It hangs at the element around it, which has the class "deadline-picker-container". */
export function DeadlinePicker({ portal, ...picker }: DeadlinePickerProps) {
  // A hidden marker. Its parent element is what gets measured, so the picker has to be rendered
  // directly inside the element at which it should hang.
  const place = useRef<HTMLSpanElement>(null)
  // Null until the first measurement, and until then no menu is drawn.
  const [position, setPosition] = useState<CSSProperties | null>(null)

  // As a layout effect this runs before the browser paints, so the menu shows up at its measured
  // place at once. A resized window is measured again. Scrolling isn't followed here, as it closes
  // the menu instead.
  useLayoutEffect(() => {
    if (!portal) return
    const measure = () => {
      const anchor = place.current?.parentElement?.getBoundingClientRect()
      if (anchor) setPosition(menuPosition(anchor, windowSize()))
    }
    measure()
    window.addEventListener('resize', measure)
    return () => window.removeEventListener('resize', measure)
  }, [portal])

  if (!portal) return <DeadlineMenu {...picker} />
  return (
    <>
      <span ref={place} hidden />
      {position && createPortal(<DeadlineMenu {...picker} position={position} />, document.body)}
    </>
  )
}

/**
 * React events bubble along the component tree, even out of a portal. Without this a press in the
 * menu would also reach the handlers of whatever row holds the button.
 */
const stayHere = (event: SyntheticEvent) => event.stopPropagation()
/**
 * The same height as the `z-[9999]` class of the panel; the two belong together.
 */
const coverLevel = 9999

interface DeadlineMenuProps extends Omit<DeadlinePickerProps, 'portal'> {
  /** In the window; without one the menu hangs below its container. */
  position?: CSSProperties
}

function DeadlineMenu({ taskId, currentDeadline, onClose, position }: DeadlineMenuProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { setDeadline, clearDeadline } = useAppContext()
  const panel = useRef<HTMLDivElement>(null)
  /** Null while the menu shows. */
  const [monthPlace, setMonthPlace] = useState<CSSProperties | null>(null)
  // Matters only to a menu that hangs in its container.
  const [isAbove, setAbove] = useState(false)
  const isOverPage = position !== undefined

  // Closing the layer goes one step at a time: from the month back to the menu, and from the menu
  // out.
  useLayer(panel, () => (monthPlace ? backToMenu() : onClose()), { level: isOverPage ? coverLevel : undefined })
  useClosingFromOutside(isOverPage, onClose)
  // The menu is drawn below its container first, then measured, and turned upwards before the
  // paint if it reaches too low. A menu over the page has its place from `menuPosition` already.
  useLayoutEffect(() => {
    const box = panel.current?.getBoundingClientRect()
    if (!isOverPage && box) setAbove(isTooLow(box, windowSize()))
  }, [isOverPage])

  const today = toDateKey(new Date())
  const choose = (date: string) => {
    setDeadline(taskId, date)
    onClose()
  }
  const clear = () => {
    clearDeadline(taskId)
    onClose()
  }
  // The focus moves to the panel first, because the day that holds it goes away with the month.
  // The panel can take it thanks to its `tabIndex` of -1.
  const backToMenu = () => {
    panel.current?.focus()
    setMonthPlace(null)
  }
  // `detail` counts the clicks of a pointer and is 0 when a key pressed the button. The month then
  // opens from the corner of the row instead of the pointer's coordinates.
  const openMonth = ({ clientX, clientY, detail, currentTarget }: MouseEvent) => {
    const { left, top } = currentTarget.getBoundingClientRect()
    // A key press has no place in the window.
    setMonthPlace(monthPosition(detail ? { x: clientX, y: clientY } : { x: left, y: top }, windowSize()))
  }

  // Used only while the menu hangs in its container. An open month is fixed in the window,
  // wherever the menu was.
  const hangs = isAbove ? 'absolute right-0 bottom-full mb-1' : 'absolute top-full right-0 mt-1'
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: presses only don't go on to the row beneath
    <div
      ref={panel}
      role="dialog"
      aria-label={t('task.deadline')}
      tabIndex={-1}
      style={monthPlace ?? position}
      className={`deadline-picker-container deadline-picker-popover rounded-lg border bg-surface text-base text-ink shadow-float outline-none ${isOverPage ? 'z-[9999]' : 'z-[50]'} ${monthPlace || isOverPage ? 'fixed' : hangs} ${monthPlace ? 'w-65 p-2' : 'min-w-40 overflow-y-auto p-1'}`}
      onClick={stayHere}
      onDoubleClick={stayHere}
      onTouchStart={stayHere}
      onPointerDown={stayHere}
    >
      {monthPlace ? (
        <>
          <MonthGrid value={currentDeadline} onPick={choose} monthStyle="short" />
          <div className="flex justify-between">
            <Button look="text" onClick={backToMenu}>
              <ChevronLeft size={18} />
              {t('common.back')}
            </Button>
            {currentDeadline && (
              <Button look="danger" onClick={clear}>
                {t('common.clear')}
              </Button>
            )}
          </div>
        </>
      ) : (
        <>
          <Item onClick={() => choose(today)}>{t('common.today')}</Item>
          <Item onClick={() => choose(addDays(today, 1))}>{t('common.tomorrow')}</Item>
          <Item onClick={() => choose(addDays(today, 7))}>{t('common.nextWeek')}</Item>
          <hr className="my-1" />
          <Item onClick={openMonth}>{t('task.pickDate')}</Item>
          {currentDeadline && (
            <>
              <hr className="my-1" />
              <p className="px-3 py-1 text-sm text-soft">
                {t('task.dueOn', { date: formatRelativeDayLabel(currentDeadline, language, new Date()) })}
              </p>
              <Item icon={<X size={18} />} onClick={clear}>
                {t('task.clearDeadline')}
              </Item>
            </>
          )}
        </>
      )}
    </div>
  )
}

interface ItemProps {
  icon?: ReactNode
  onClick(event: MouseEvent): void
  children: string
}

const Item = ({ icon = <CalendarDays size={18} />, onClick, children }: ItemProps) => (
  <MenuRow onClick={onClick}>
    {icon}
    <span className="whitespace-nowrap">{children}</span>
  </MenuRow>
)

/** A press outside closes the menu; when it lies over the page, so does a list that scrolls away beneath it. */
function useClosingFromOutside(isOverPage: boolean, onClose: () => void) {
  // Calls the latest `onClose` without making the effect depend on it, so the listeners aren't
  // attached anew whenever the owner passes another function.
  const close = useEffectEvent(onClose)
  useEffect(() => {
    // The panel carries the container's class itself, since in a portal it no longer lies within
    // the container. The button around which the picker hangs counts as inside too: otherwise its
    // press would close the menu and the click that follows would open it again. A scroll of the
    // page has the document as its target, which is no element, and so closes.
    const closeFromOutside = (event: Event) => {
      const container = event.target instanceof Element && event.target.closest('.deadline-picker-container')
      if (!container) close()
    }
    // Listening in the capture phase is needed twice: a scroll inside an element doesn't bubble up
    // to the window, and a press whose bubbling is stopped elsewhere must still be noticed.
    const types = isOverPage ? ['pointerdown', 'scroll'] : ['pointerdown']
    for (const type of types) window.addEventListener(type, closeFromOutside, true)
    return () => {
      for (const type of types) window.removeEventListener(type, closeFromOutside, true)
    }
  }, [isOverPage])
}
