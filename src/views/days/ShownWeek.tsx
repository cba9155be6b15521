import { createContext, type ReactNode, useContext } from 'react'
import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { useInTurn } from './useInTurn'

const ShownWeekContext = createContext<string[]>([])

/** The dates of the week view. Its heads and columns all take them from here, so that each day stands under its own name. */
export const useShownWeek = () => useContext(ShownWeekContext)

export function ShownWeek({ children }: { children: ReactNode }) {
  const [dates, onPress] = useInTurn(useAppContext().weekViewDates.map(toDateKey), 2)
  return (
    <ShownWeekContext value={dates}>
      <div className="contents" {...onPress}>
        {children}
      </div>
    </ShownWeekContext>
  )
}
