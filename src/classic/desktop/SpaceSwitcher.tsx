/*
 * Offers two buttons that set the desktop space in the feature context, and the title that the
 * goals space has in the header. Both take their state from that context, so a press here also
 * changes what the header draws as its title.
 */
import { CalendarDays, Goal } from 'lucide-react'
import { useFeatureContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'

/** Between the calendar and the goals; there only while these are on. */
export function SpaceSwitcher() {
  const { t } = useTranslation()
  const { goalsProjectsEnabled, desktopSpace, setDesktopSpace } = useFeatureContext()
  if (!goalsProjectsEnabled) return null
  // The literal types keep each name acceptable to the setter, which would not take a plain string
  // if it allows only these names.
  const spaces = [
    { space: 'calendar' as const, Icon: CalendarDays, name: t('goals.spaceCalendar') },
    { space: 'goals' as const, Icon: Goal, name: t('goals.dashboardTitle') },
  ]
  return (
    <fieldset className="flex shrink-0 rounded-md bg-well p-0.5 [-webkit-app-region:no-drag]">
      <legend className="sr-only">{t('goals.spaceSwitcher')}</legend>
      {spaces.map(({ space, Icon, name }) => {
        // The button shows nothing but an icon, so this text is both its tooltip and its
        // accessible name.
        const label = `${name}  ·  ${t('goals.spaceToggleHint')}`
        return (
          <button
            key={space}
            type="button"
            title={label}
            aria-label={label}
            aria-pressed={space === desktopSpace}
            onClick={() => setDesktopSpace(space)}
            className="relative grid h-8 w-[36px] place-items-center rounded-md text-soft after:absolute after:inset-x-0 after:-inset-y-1.5 hover:text-ink aria-pressed:bg-accent aria-pressed:text-on-accent"
          >
            <Icon size={18} />
          </button>
        )
      })}
    </fieldset>
  )
}

/** Stands where the dates do in the calendar. */
export function GoalsSpaceTitle() {
  const { t } = useTranslation()
  const { goals, projects, isVisibleForUser } = useFeatureContext()
  // One count for goals and projects alike: of five records, one archived and another not visible
  // for the user, it gives 3.
  const shown = (records: typeof goals | typeof projects) =>
    records.filter(record => record.status !== 'archived' && isVisibleForUser(record)).length
  return (
    <h1 className="flex min-w-0 items-baseline gap-3 font-semibold whitespace-nowrap">
      {t('goals.dashboardTitle')}
      <span className="truncate text-sm font-normal text-soft">
        {t('goals.goalCount', { count: shown(goals) })} · {t('goals.projectCount', { count: shown(projects) })}
      </span>
    </h1>
  )
}
