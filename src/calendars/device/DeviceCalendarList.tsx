/*
 * Lists the device's calendars with a switch for each, which reads and changes the shared
 * calendarFilter. The calendars come from the sync context, whose refresh the button calls, and
 * the filter from the app context.
 */
import { useAppContext, useSyncContext } from '../../core'
import { hasDeviceCalendars } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { toggledFilter } from './calendarFilter'

/** Which calendars of the device are shown. Nothing where the planner can't read any. */
export function DeviceCalendarList() {
  const { t } = useTranslation()
  // An empty filter means that all are shown, not none: with [] every switch is on, with one id
  // only that calendar's.
  const { calendarFilter, setCalendarFilter } = useAppContext()
  const { availableCalendars, refreshDeviceCalendars } = useSyncContext()
  // This has to stay below the hooks, which React needs in the same order on each render.
  if (!hasDeviceCalendars()) return null
  const isEmpty = availableCalendars.length === 0
  // The change is given as a function, so that quick taps build on the latest filter instead of
  // the one last drawn.
  return (
    <section className="grid grid-cols-1">
      <div className="flex items-center justify-between gap-3">
        <h4 className="font-semibold">{t('settings.deviceCalendars')}</h4>
        <Button look="text" className="-mr-4" onClick={refreshDeviceCalendars}>
          {t('common.refresh')}
        </Button>
      </div>
      <p className="text-sm text-soft">
        {t(isEmpty ? 'settings.noDeviceCalendars' : 'settings.deviceCalendarFilterHint')}
      </p>
      {availableCalendars.map(({ id, name, accountName, color }) => (
        <Switch
          key={id}
          icon={<span className="size-3 shrink-0 rounded-full bg-soft" style={{ backgroundColor: color }} />}
          label={name || t('settings.unknownCalendar')}
          hint={accountName}
          checked={calendarFilter.length === 0 || calendarFilter.includes(id)}
          onChange={() => setCalendarFilter(filter => toggledFilter(filter, id, availableCalendars))}
        />
      ))}
    </section>
  )
}
