import type { ComponentProps, ReactNode } from 'react'

/**
 * Where all toasts stand, one above the other, clear of the phone's bottom bar. It stays in the page while it is empty:
 * screen readers only announce what comes into a region that they know.
 */
export function ToastArea({ children }: { children: ReactNode }) {
  return (
    <div
      role="status"
      className="pointer-events-none fixed inset-x-3 bottom-6 z-toast grid justify-items-center gap-2 max-desk:bottom-[calc(5rem+env(safe-area-inset-bottom))]"
    >
      {children}
    </div>
  )
}

interface ToastProps extends Omit<ComponentProps<'div'>, 'className'> {
  action?: { label: string; onPress(): void }
}

export function Toast({ action, children, ...toast }: ToastProps) {
  return (
    <div
      className={`${action ? 'pointer-events-auto' : ''} flex max-w-md animate-appear items-center gap-1 rounded-lg bg-ink px-4 text-ground shadow-float`}
      {...toast}
    >
      <span className="py-2.5 wrap-anywhere">{children}</span>
      {action && (
        <button
          type="button"
          onClick={action.onPress}
          className="-mr-2 min-h-touch shrink-0 rounded-md px-3 font-medium underline underline-offset-4 outline-ground"
        >
          {action.label}
        </button>
      )}
    </div>
  )
}
