/*
 * Sets how the day and the week are laid out: a calendar day or a rolling one, a strict or a
 * rolling week, and the first and last hour of the week's timeline. The values live in the app
 * context and each change is written there at once. The hour lists pass through withPresent and
 * then hourChoice, which turns plain numbers into labelled choices.
 */
import { useAppContext } from '../../core'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { SelectField } from '../../ui/SelectField'
import { useTranslation } from '../../ui/useTranslation'
import { Setting } from '../SettingsGroup'

/**
 * The two lists do not overlap: as long as both values come from them, the start lies before the
 * end.
 */
const startHours = [0, 4, 5, 6, 7]
const endHours = [20, 21, 22, 23, 24]

/** The present hour stays a choice, also where another version has set it. */
const withPresent = (hours: number[], present: number) =>
  [...new Set([...hours, present])].sort((one, other) => one - other)

/** Which hours and days the day and the week show. */
export function TimelineSpans() {
  const { t } = useTranslation()
  const { dayViewMode, setDayViewMode, weekViewMode, setWeekViewMode, formatTime } = useAppContext()
  const { weekTimelineStartHour, setWeekTimelineStartHour, weekTimelineEndHour, setWeekTimelineEndHour } =
    useAppContext()
  // The end of the day is 24 as a value but is labelled as a clock time: 24 % 24 is 0, which gives
  // 00:00, while 7 gives 07:00. The value stays 24, so it is not confused with a start at 0.
  const hourChoice = (hour: number) => ({
    value: hour,
    label: formatTime(`${String(hour % 24).padStart(2, '0')}:00`),
  })
  // With 8 stored as the start, the choices become 0, 4, 5, 6, 7, 8; with 6 stored, the Set drops
  // the duplicate. Without withPresent the select could lack a choice for its own value.
  return (
    <>
      <Setting label={t('settings.dayViewMode')}>
        <ChoiceBar
          look="segments"
          label={t('settings.dayViewMode')}
          choices={[
            { value: 'calendar-day', label: t('settings.viewCalendarDay') },
            { value: 'rolling-24', label: t('settings.viewRolling24') },
          ]}
          value={dayViewMode}
          onChange={setDayViewMode}
        />
      </Setting>
      <Setting label={t('settings.weekViewMode')}>
        <ChoiceBar
          look="segments"
          label={t('settings.weekViewMode')}
          choices={[
            { value: 'strict', label: t('settings.viewStrictWeek') },
            { value: 'rolling', label: t('settings.viewRolling7') },
          ]}
          value={weekViewMode}
          onChange={setWeekViewMode}
        />
      </Setting>
      <div className="grid grid-cols-2 gap-3">
        <SelectField
          label={t('settings.weekTimelineStart')}
          choices={withPresent(startHours, weekTimelineStartHour).map(hourChoice)}
          value={weekTimelineStartHour}
          onChange={event => setWeekTimelineStartHour(Number(event.target.value))}
        />
        <SelectField
          label={t('settings.weekTimelineEnd')}
          choices={withPresent(endHours, weekTimelineEndHour).map(hourChoice)}
          value={weekTimelineEndHour}
          onChange={event => setWeekTimelineEndHour(Number(event.target.value))}
        />
      </div>
    </>
  )
}
