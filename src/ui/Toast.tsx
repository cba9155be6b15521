import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useCoveringPanel } from './escapeStack'
import { spokenLineId } from './sayAloud'

const areaId = 'toasts'

interface ToastAreaProps {
  /** The page has round buttons at its lower right and above a phone's bottom bar, and a side panel on a desk. */
  hasButtons: boolean
  /** Its rows end in buttons, which are pressed one after the other. */
  hasRows: boolean
  children: ReactNode
}

/**
 * Where all toasts stand, one above the other, clear of the phone's bottom bar. It stays in the page while it is empty:
 * screen readers only say what comes into a region that they know.
 */
export function ToastArea({ hasButtons, hasRows, children }: ToastAreaProps) {
  const isPageCovered = useCoveringPanel() !== undefined
  // The side panel is there from 721 px on, and never wider than this.
  const foot = hasButtons
    ? `right-corner bottom-6 left-3 min-[721px]:left-[min(22rem,47.5vw+0.75rem)] max-[721px]:bottom-[calc(8.5rem+env(safe-area-inset-bottom))] ${hasRows ? 'min-[1300px]:right-72' : ''}`
    : 'inset-x-3 bottom-6 max-desk:bottom-[calc(5rem+env(safe-area-inset-bottom))]'
  // What covers the page has its buttons further down.
  const place = isPageCovered ? 'inset-x-3 top-[max(0.75rem,env(safe-area-inset-top))] max-desk:right-corner' : foot
  return (
    <div
      id={areaId}
      role="status"
      className={`pointer-events-none fixed z-toast grid justify-items-center gap-2 ${place}`}
    >
      <p id={spokenLineId} className="sr-only" />
      {children}
    </div>
  )
}

/** Whether any toast there takes presses. */
export const hasToastButtons = () => document.querySelector(`#${areaId} button`) !== null

/** How high toasts reach from the foot of the window, if they do so in its last `width` pixels. */
export function useToastReach(width: number): number {
  const [reach, setReach] = useState(0)
  const isPageCovered = useCoveringPanel() !== undefined
  useLayoutEffect(() => {
    const area = document.getElementById(areaId)
    if (!area || isPageCovered) return setReach(0)
    const measure = () => {
      const isInWay = [...area.children].some(toast => toast.getBoundingClientRect().right > window.innerWidth - width)
      setReach(isInWay ? window.innerHeight - area.getBoundingClientRect().top : 0)
    }
    const [size, place] = [new ResizeObserver(measure), new MutationObserver(measure)]
    size.observe(area)
    place.observe(area, { attributeFilter: ['class'] })
    return () => {
      size.disconnect()
      place.disconnect()
    }
  }, [width, isPageCovered])
  return reach
}

interface ToastProps extends Omit<ComponentProps<'div'>, 'className'> {
  /** The toast's buttons. */
  actions?: ReactNode
}

export function Toast({ actions, children, ...toast }: ToastProps) {
  const isPageCovered = useCoveringPanel() !== undefined
  const focusBefore = useRef<EventTarget>(null)
  return (
    <div
      className={`${isPageCovered ? 'dark' : ''} ${actions ? 'pointer-events-auto' : ''} flex max-w-xl animate-appear flex-wrap items-center justify-end gap-x-1 rounded-lg bg-ink px-4 text-ground shadow-float max-desk:text-sm/5`}
      onFocusCapture={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) focusBefore.current = relatedTarget
      }}
      // Its buttons end the toast. Pressed by a key, they only had borrowed the focus.
      onClickCapture={({ detail }) => {
        if (detail === 0 && focusBefore.current instanceof HTMLElement) focusBefore.current.focus()
      }}
      {...toast}
    >
      <span className="mr-auto max-w-max grow basis-40 py-2.5 wrap-anywhere">{children}</span>
      {actions}
    </div>
  )
}

export const ToastButton = (button: ComponentProps<'button'>) => (
  <button
    type="button"
    className="min-h-touch shrink-0 rounded-md px-3 font-medium underline underline-offset-4 outline-ground last:-mr-2"
    {...button}
  />
)

/** For a layout's own toasts, which stand above those of the application. */
export function JoinedToast(toast: ToastProps) {
  // A layout that begins with one is drawn before the area.
  const [area, setArea] = useState<HTMLElement | null>(null)
  useLayoutEffect(() => setArea(document.getElementById(areaId)), [])
  return area && createPortal(<Toast {...toast} />, area)
}
