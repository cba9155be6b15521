/*
 * Lays out the bar in one of two forms around the same date navigation and tools. The tablet form
 * returns early, without weather or daily content.
 */
import { useAppContext } from '../../core'
import { useShell } from '../shellForm'
import { DailyContentCard } from './DailyContentCard'
import { DateNavigation } from './DateNavigation'
import { headerButtons } from './headerButtons'
import { WeatherCards } from './WeatherCards'

/** Across the top: the weather, the date, and the tools. A tablet has room for less. */
export function HeaderBar() {
  const { isTablet } = useAppContext()
  const { form } = useShell()
  // Built once for both forms. The index can serve as key because the button list is fixed.
  const tools = (
    <div className="flex justify-end">
      {headerButtons.map((HeaderButton, index) => (
        <HeaderButton key={index} />
      ))}
    </div>
  )
  if (isTablet) {
    return (
      <header data-form={form} className="flex h-14 shrink-0 items-center justify-between border-b bg-surface px-3">
        <DateNavigation />
        {tools}
      </header>
    )
  }
  // The outer columns share the spare width equally, which keeps the date centred while both sides
  // fit.
  return (
    <header className="grid h-20 shrink-0 grid-cols-[minmax(max-content,1fr)_minmax(0,auto)_minmax(max-content,1fr)] items-center gap-4 border-b bg-surface px-4">
      <div className="flex items-center gap-2">
        <WeatherCards />
        <DailyContentCard />
      </div>
      <DateNavigation />
      {tools}
    </header>
  )
}
