/*
 * Builds the list of tabs from the app's state at each draw and makes a button of each, with a
 * count or a dot where there is something to tell. A press goes through `open`, which sets the
 * current tab in the app context and tidies up what belongs to the settings. The bar also lifts
 * itself by the keyboard's offset.
 */
import { CalendarDays, House, Inbox, type LucideIcon, Settings, Target } from 'lucide-react'
import { useLayoutEffect } from 'react'
import { useAppContext, useFeatureContext, useSyncContext, useWatched } from '../../core'
import { isAndroidShell } from '../../platform/bridges'
import { isSyncOverdue } from '../../sync'
import { useTranslation } from '../../ui/useTranslation'
import { countGoals, countInbox, countOverdueToday } from './tabBadges'
import { useKeyboardOffset } from './useKeyboardOffset'

interface Tab {
  tab: 'tolvane' | 'timeline' | 'inbox' | 'goals' | 'settings'
  Icon: LucideIcon
  label: string
  /**
   * Neither undefined nor 0 is drawn.
   */
  badge?: string | number
  /** Why it has a dot. */
  dot?: string
  /** What it counts should not be there. */
  isUrgent?: boolean
}

/** Leads from one part of the phone's planner to the others. */
export function PhoneTabBar() {
  const { t } = useTranslation()
  const { mobileActiveTab, setMobileActiveTab, setMobileSettingsView, setSettingsOpener, goToToday } = useAppContext()
  const { todayAgenda, thisMinute, filteredUnscheduledTasks, today } = useAppContext()
  const { goals, goalsProjectsEnabled, isVisibleForUser } = useFeatureContext()
  const sync = useSyncContext()
  // The minute is handed in, not read from a clock here: a new `thisMinute` is enough for the dot
  // to be judged again, even if no sync has happened.
  const isOverdue = isSyncOverdue(sync, useWatched(sync.vaultLastSynced), thisMinute)
  const offset = useKeyboardOffset()
  // The browser has brought the field to right above its keyboard, where the bar stands now.
  useLayoutEffect(() => {
    // The new margin is already in the layout and nothing is painted yet, so the field does not
    // visibly jump. With `nearest`, one in full view stays where it is; at an offset of 0 nothing
    // is scrolled.
    if (offset) document.activeElement?.scrollIntoView({ block: 'nearest' })
  }, [offset])
  const overdue = countOverdueToday(todayAgenda, thisMinute)
  // Goals that are not visible for the user are taken out before the count, so they can't make the
  // badge urgent either.
  const shownGoals = countGoals(goals.filter(isVisibleForUser), today)
  // 9 stays 9, and 10 becomes "9+". Zero has to stay a number: as the text "0" it would be truthy
  // and get a badge.
  const capped = (count: number) => (count > 9 ? '9+' : count)
  // Made in any case, but it joins the bar only if goals are enabled.
  const goalsTab: Tab = {
    tab: 'goals',
    Icon: Target,
    label: t('goals.goals'),
    badge: capped(shownGoals.count),
    isUrgent: shownGoals.isLate,
  }
  // The order here is the order on the screen. Without goals, the spread of an empty array leaves
  // no gap, and the settings follow the inbox.
  const tabs: Tab[] = [
    { tab: 'tolvane', Icon: House, label: t('common.zelvo') },
    {
      tab: 'timeline',
      Icon: CalendarDays,
      label: t('common.timeline'),
      badge: capped(overdue),
      isUrgent: overdue > 0,
    },
    { tab: 'inbox', Icon: Inbox, label: t('settings.inbox'), badge: countInbox(filteredUnscheduledTasks) },
    ...(goalsProjectsEnabled ? [goalsTab] : []),
    { tab: 'settings', Icon: Settings, label: t('common.settings'), dot: isOverdue ? t('sync.notForADay') : undefined },
  ]

  // Also runs for the tab that is already current.
  function open(tab: Tab['tab']) {
    // `mobileActiveTab` is still the tab being left. Coming from the inbox, the timeline opens at
    // today; pressed again while it is open, it keeps the date that the user went to.
    if (tab === 'timeline' && mobileActiveTab !== 'timeline') goToToday()
    setMobileActiveTab(tab)
    setSettingsOpener(null)
    // Leaving the settings puts them back to their main view for the next visit. A press on their
    // own tab leaves the view as it is.
    if (tab !== 'settings') setMobileSettingsView('main')
  }
  // `aria-current` carries the look as well: the colour and weight of the chosen tab hang on it,
  // red if the tab is urgent. Without the attribute no tab would look chosen.
  return (
    <nav
      style={{ marginBottom: offset }}
      // The Android shell leaves that room itself.
      className={`@container z-floating flex shrink-0 border-t bg-surface ${isAndroidShell() ? '' : 'pb-[env(safe-area-inset-bottom)]'}`}
    >
      {tabs.map(({ tab, Icon, label, badge, dot, isUrgent }) => (
        <button
          key={tab}
          type="button"
          title={dot}
          aria-current={mobileActiveTab === tab ? 'page' : undefined}
          onClick={() => open(tab)}
          className={`group flex h-14 grow basis-0 flex-col items-center justify-center gap-0.5 text-xs/4 whitespace-nowrap text-soft -outline-offset-2 @max-[20.5rem]:px-0.5 @max-[20.5rem]:leading-3 @max-[20.5rem]:whitespace-normal @max-[22rem]:basis-auto @max-[24.375rem]:text-[0.6875rem] aria-[current=page]:font-semibold ${isUrgent ? 'aria-[current=page]:text-red' : 'aria-[current=page]:text-accent'}`}
        >
          <span className="relative">
            <Icon size="1.25rem" />
            {dot && <span className="absolute -top-0.5 -right-1 size-2 rounded-full bg-red" />}
            {Boolean(badge) && (
              <span
                className={`absolute -top-1.5 left-3 min-w-4 rounded-full px-1 text-center text-[0.625rem]/4 font-semibold text-ground ${isUrgent ? 'bg-red' : 'bg-accent'}`}
              >
                {badge}
              </span>
            )}
          </span>
          {/* The name's bold twin, unseen, keeps its room: no tab moves when another is chosen. Without room for it, thicker
              strokes stand for bold letters. */}
          <span
            data-label={label}
            className="text-center after:invisible after:block after:h-0 after:overflow-hidden after:font-semibold after:break-all after:content-[attr(data-label)] @max-[18rem]:sr-only @max-[20.5rem]:font-normal @max-[20.5rem]:group-aria-[current=page]:[-webkit-text-stroke:0.05em] @max-[22rem]:after:whitespace-normal @min-[22rem]:group-last:px-1.5"
          >
            {label}
          </span>
        </button>
      ))}
    </nav>
  )
}
