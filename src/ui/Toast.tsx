import type { ComponentProps, ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { spokenLineId } from './sayAloud'

const areaId = 'toasts'

interface ToastAreaProps {
  /** A phone's page has a round button at its lower right, whose column stays free. */
  besideButton: boolean
  children: ReactNode
}

/**
 * Where all toasts stand, one above the other, clear of the phone's bottom bar. It stays in the page while it is empty:
 * screen readers only say what comes into a region that they know.
 */
export function ToastArea({ besideButton, children }: ToastAreaProps) {
  return (
    <div
      id={areaId}
      role="status"
      className={`pointer-events-none fixed inset-x-3 bottom-6 z-toast grid justify-items-center gap-2 max-desk:bottom-[calc(5rem+env(safe-area-inset-bottom))] ${besideButton ? 'max-desk:right-corner' : ''}`}
    >
      <p id={spokenLineId} className="sr-only" />
      {children}
    </div>
  )
}

interface ToastProps extends Omit<ComponentProps<'div'>, 'className'> {
  /** The toast's buttons. */
  actions?: ReactNode
}

export const Toast = ({ actions, children, ...toast }: ToastProps) => (
  <div
    className={`${actions ? 'pointer-events-auto' : ''} flex max-w-xl animate-appear flex-wrap items-center justify-end gap-x-1 rounded-lg bg-ink px-4 text-ground shadow-float max-desk:text-sm/5`}
    {...toast}
  >
    <span className="mr-auto max-w-max grow basis-40 py-2.5 wrap-anywhere">{children}</span>
    {actions}
  </div>
)

export const ToastButton = (button: ComponentProps<'button'>) => (
  <button
    type="button"
    className="min-h-touch shrink-0 rounded-md px-3 font-medium underline underline-offset-4 outline-ground last:-mr-2"
    {...button}
  />
)

/** For a layout's own toasts, which stand above those of the application. */
export function JoinedToast({ children }: { children: ReactNode }) {
  const area = document.getElementById(areaId)
  return area && createPortal(<Toast>{children}</Toast>, area)
}
