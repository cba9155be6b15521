/*
 * Lays out the phone's page of app settings by stacking components that take care of their own
 * settings; the page holds no state and passes them little more than ids, hints and the place.
 * PhoneSettings shows it when the mobile view is 'app', apart from the pages in its list.
 */
import { CalendarSettings, FileImportSettings } from '../../calendars'
import { useTranslation } from '../../ui/useTranslation'
import { PhoneViews } from '../general/DefaultViews'
import { PhoneExperimentalSwitch } from '../general/FeatureSwitches'
import { FollowUpTag } from '../general/FollowUpTag'
import { InboxArchive } from '../general/InboxArchive'
import { LanguagePicker } from '../general/LanguagePicker'
import { HomeTimeZone } from '../general/Localization'
import { WeatherPlace } from '../general/WeatherPlace'
import { ZelvoPage } from '../general/ZelvoPage'
import { SettingsGroup } from '../SettingsGroup'

/** What is set once. What changes often stands as tiles in the menu. */
export function AppPage() {
  const { t } = useTranslation()
  // Some entries can render nothing: LanguagePicker with fewer than two languages, ZelvoPage
  // unless habits and goals are both on. WeatherPlace stands here without the header's switch, so
  // place and unit can be set even while that switch is off.
  return (
    <div className="ruled each:py-5 each:first:pt-0">
      <PhoneViews />
      <PhoneExperimentalSwitch />
      <LanguagePicker id="mobile-settings-language" />
      <HomeTimeZone hint={t('settings.homeTimezoneDesc')} />
      <SettingsGroup title={t('settings.location')} hint={t('settings.locationHelp')}>
        <WeatherPlace />
      </SettingsGroup>
      <FollowUpTag place="phone" />
      <ZelvoPage hint={t('settings.zelvoDefaultDesc')} />
      <InboxArchive />
      <SettingsGroup title={t('settings.calendarSync')}>
        <CalendarSettings />
      </SettingsGroup>
      <SettingsGroup title={t('settings.importIcs')}>
        <FileImportSettings place="phone" />
      </SettingsGroup>
    </div>
  )
}
