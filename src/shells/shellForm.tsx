import { createContext, type ReactNode, useContext, useMemo } from 'react'
import type { DayActions } from './dayActions'
import { type Places, useAsPlaces } from './places'
import { useMainActions } from './useMainActions'

// The desk, the tablet, the phone and the tray window are drawn from the same components. These ask here what form they
// have, what their buttons do and where they lead.

export type ShellForm = 'desktop' | 'tablet' | 'phone' | 'tray'

interface Shell {
  form: ShellForm
  actions: DayActions
  places: Places
}

const ShellContext = createContext<Shell | null>(null)

export function useShell(): Shell {
  const shell = useContext(ShellContext)
  if (!shell) throw new Error('this component stands in no shell')
  return shell
}

interface ShellProps extends Shell {
  children: ReactNode
}

export function Shell({ form, actions, places, children }: ShellProps) {
  const shell = useMemo(() => ({ form, actions, places }), [form, actions, places])
  return <ShellContext value={shell}>{children}</ShellContext>
}

/** Around every form that the main window can have. */
export const MainShell = ({ places, ...shell }: Omit<ShellProps, 'actions'>) => (
  <Shell actions={useMainActions()} places={useAsPlaces(places)} {...shell} />
)
