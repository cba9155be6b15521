/*
 * Shows, before anything is imported, which items the present settings select, and by which time
 * zone and into which place they would come. The selection itself comes from useTodoist; the
 * catalog is a prop, as without one there is nothing to draw.
 */
import { useAppContext } from '../../core'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import { formatTimeOfDay } from '../../lib/localeText'
import { deviceTimeZone } from '../../lib/timeZone'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { parseTodoistDue } from '../rules/dates'
import { isLiveTodoistItem } from '../rules/items'
import { hasTodayRule } from '../rules/scope'
import type { TodoistCatalog, TodoistItem } from '../todoistTypes'
import { useTodoist } from './useTodoist'

/**
 * Cuts the rows, not the count in the heading.
 */
const shownItems = 6

function PreviewRow({ item, zone }: { item: TodoistItem; zone: string }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { use24HourClock } = useAppContext()
  // Read in the zone of the account, as a due time may fall on another day elsewhere.
  const { date, time } = parseTodoistDue(item.due, zone)
  const day = formatRelativeDayLabel(date, language, new Date())
  const due = time ? `${day}${t('common.comma')}${formatTimeOfDay(time, language, use24HourClock)}` : day
  return (
    <li className="wrap-anywhere">
      {t('task.priorityShort', { priority: 5 - (item.priority || 1) })} · {item.content}
      {due && <span className="text-soft"> · {t('todoist.due', { date: due })}</span>}
    </li>
  )
}

/**
 * Counts without regard to the filter, so it can exceed what is selected.
 */
const activeItems = (catalog: TodoistCatalog) => Object.values(catalog.items).filter(isLiveTodoistItem).length

/**
 * An empty zone falls back to that of the device.
 */
const zoneOf = ({ user }: TodoistCatalog) => user.timezone || deviceTimeZone()

/** What a sync would bring in now. */
export function ImportPreview({ catalog }: { catalog: TodoistCatalog }) {
  const { t } = useTranslation()
  const { settings, selected } = useTodoist()
  // Matters only when nothing is selected. The broadest reason goes first: without a live item,
  // neither the day nor the filter is to blame.
  const reason = activeItems(catalog) === 0 ? 'noActive' : hasTodayRule(settings) ? 'noToday' : 'noMatch'
  return (
    <div className="grid grid-cols-1 gap-2 rounded-md bg-well p-4">
      <p className="font-medium">{t('todoist.preview', { count: selected.length })}</p>
      {selected.length > 0 ? (
        <ul className="grid grid-cols-1 gap-1">
          {selected.slice(0, shownItems).map(item => (
            <PreviewRow key={item.id} item={item} zone={zoneOf(catalog)} />
          ))}
        </ul>
      ) : (
        <p>{t(`todoist.reasons.${reason}`)}</p>
      )}
    </div>
  )
}

/** By which day and into which place they come. */
export function ImportTerms({ catalog }: { catalog: TodoistCatalog }) {
  const { t } = useTranslation()
  const { destination } = useTodoist().settings
  return (
    <p className="text-sm text-soft">
      {t('todoist.scanned', { count: activeItems(catalog) })} {t('todoist.timezone', { zone: zoneOf(catalog) })}{' '}
      {t('todoist.placement', { target: t(`todoist.destinations.${destination}`) })}
    </p>
  )
}
