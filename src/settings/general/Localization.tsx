/*
 * Puts the language, the clock format, the first day of the week and the home time zone in one
 * settings group. Apart from the language, which LanguagePicker handles by itself, the values come
 * from the app context and go back through its setters at once, with no local draft. HomeTimeZone
 * is also shown on the phone's page, with another hint.
 */
import { useAppContext } from '../../core'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { SelectField } from '../../ui/SelectField'
import { useTranslation } from '../../ui/useTranslation'
import { homeTimeZoneChoices, listedTimeZone, timeZoneLabel } from '../homeTimeZones'
import { Setting, SettingsGroup } from '../SettingsGroup'
import { LanguagePicker } from './LanguagePicker'

export function HomeTimeZone({ hint }: { hint: string }) {
  const { t } = useTranslation()
  const { homeTimezone, setHomeTimezone } = useAppContext()
  // The stored zone may be another name for a listed one: with Asia/Calcutta stored,
  // listedTimeZone gives Asia/Kolkata, which is among the choices. The raw name would leave the
  // select without a matching choice. A zone the list lacks is put in front by
  // homeTimeZoneChoices.
  return (
    <div className="grid grid-cols-1 gap-1">
      <SelectField
        label={t('settings.homeTimezone')}
        choices={homeTimeZoneChoices(homeTimezone).map(zone => ({ value: zone, label: timeZoneLabel(t, zone) }))}
        value={listedTimeZone(homeTimezone)}
        onChange={event => setHomeTimezone(event.target.value)}
      />
      <p className="text-sm text-soft">{hint}</p>
    </div>
  )
}

/** Language, clock, week and home. On phones the clock and the week are tiles. */
export function Localization() {
  const { t } = useTranslation()
  const { use24HourClock, setUse24HourClock, weekStartDay, setWeekStartDay } = useAppContext()
  // The clock is stored as a boolean, so 12 and 24 exist only in its bar: picking 12 stores false,
  // 24 stores true. The weekday needs no such step, since 0 for Sunday and 1 for Monday are stored
  // as they are.
  return (
    <SettingsGroup title={t('settings.localization')}>
      <LanguagePicker id="settings-language" />
      <Setting label={t('settings.clockFormat')}>
        <ChoiceBar
          look="segments"
          label={t('settings.clockFormat')}
          choices={[
            { value: 12, label: t('settings.clock12h') },
            { value: 24, label: t('settings.clock24h') },
          ]}
          value={use24HourClock ? 24 : 12}
          onChange={hours => setUse24HourClock(hours === 24)}
        />
      </Setting>
      <Setting label={t('settings.firstDayOfWeek')}>
        <ChoiceBar
          look="segments"
          label={t('settings.firstDayOfWeek')}
          choices={[
            { value: 0, label: t('settings.firstDaySunday') },
            { value: 1, label: t('settings.firstDayMonday') },
          ]}
          value={weekStartDay}
          onChange={setWeekStartDay}
        />
      </Setting>
      <HomeTimeZone hint={t('settings.homeTimezoneHint')} />
    </SettingsGroup>
  )
}
