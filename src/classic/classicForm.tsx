import { createContext, type ReactNode, useContext, useMemo } from 'react'
import type { DayActions } from './dayActions'
import { type Places, useAsPlaces } from './places'
import { useMainActions } from './useMainActions'

// The desk, the tablet, the phone and the tray window are drawn from the same components. These ask here what form they
// have, what their buttons do and where they lead.

export type ClassicForm = 'desktop' | 'tablet' | 'phone' | 'tray'

interface Classic {
  form: ClassicForm
  actions: DayActions
  places: Places
}

const ClassicContext = createContext<Classic | null>(null)

export function useClassic(): Classic {
  const classic = useContext(ClassicContext)
  if (!classic) throw new Error('this component stands outside the classic layout')
  return classic
}

interface ClassicProps extends Classic {
  children: ReactNode
}

export function Classic({ form, actions, places, children }: ClassicProps) {
  const classic = useMemo(() => ({ form, actions, places }), [form, actions, places])
  return <ClassicContext value={classic}>{children}</ClassicContext>
}

/** Around every form that the main window can have. */
export const MainClassic = ({ places, ...classic }: Omit<ClassicProps, 'actions'>) => (
  <Classic actions={useMainActions()} places={useAsPlaces(places)} {...classic} />
)
