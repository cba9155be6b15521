/*
 * Lays out the top bar in one of two forms, which share the same title and the same row of tools.
 * The desktop space decides the title: the goals' counts or the date navigation. A tablet gets a
 * plain row; otherwise a grid with equal outer columns also holds the wordmark, the weather and
 * the daily text.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { BrandWordmark } from '../../ui/BrandWordmark'
import { DailyContentCard } from './DailyContentCard'
import { DateNavigation } from './DateNavigation'
import { headerButtons } from './headerButtons'
import { GoalsSpaceTitle, SpaceSwitcher } from './SpaceSwitcher'
import { WeatherCards } from './WeatherCards'

/** Across the top: the weather, the date, and the tools. A tablet has room for less. */
export function HeaderBar() {
  const { isTablet } = useAppContext()
  const { desktopSpace } = useFeatureContext()
  const title = desktopSpace === 'goals' ? <GoalsSpaceTitle /> : <DateNavigation />
  // The index can serve as key because the list of buttons is a constant whose order never
  // changes. A button that has nothing to offer draws nothing itself.
  const tools = (
    <div className={`flex justify-end ${isTablet ? '' : 'max-half:[&>button]:w-[36px]'}`}>
      {headerButtons.map((HeaderButton, index) => (
        <HeaderButton key={index} />
      ))}
    </div>
  )
  if (isTablet) {
    return (
      // Beside large text, fingers need no larger buttons.
      <header className="flex h-14 shrink-0 [--spacing-touch:44px] items-center justify-between border-b bg-surface px-3">
        <SpaceSwitcher />
        {title}
        {tools}
      </header>
    )
  }
  return (
    <header className="grid h-20 shrink-0 grid-cols-[minmax(max-content,1fr)_minmax(0,auto)_minmax(max-content,1fr)] items-center gap-4 border-b bg-surface pr-3 pl-5 max-half:gap-1 max-half:pl-3">
      <div className="flex items-center gap-5">
        <SpaceSwitcher />
        {/* Gives its room to the weather. */}
        <BrandWordmark className="text-2xl max-lg:not-first:hidden max-half:hidden lg:max-[90rem]:has-[+div]:hidden" />
        <WeatherCards />
        <DailyContentCard />
      </div>
      {title}
      {tools}
    </header>
  )
}
