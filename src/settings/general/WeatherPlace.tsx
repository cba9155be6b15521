/*
 * Edits the place and the temperature unit, and for the header also whether the weather is shown
 * there. WeatherPlace can stand by itself: the phone's page uses it without the switch, while
 * HeaderWeather mounts it only as long as the switch is on. A change of place or unit first stores
 * the new value and then calls fetchWeather.
 */
import { useAppContext } from '../../core'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { Switch } from '../../ui/Switch'
import { TextField } from '../../ui/TextField'
import { useCommittedText } from '../../ui/useCommittedText'
import { useTranslation } from '../../ui/useTranslation'
import { Setting, SettingsGroup } from '../SettingsGroup'

/** The place that sun, moon and weather are worked out for, and the unit of temperatures. */
export function WeatherPlace() {
  const { t } = useTranslation()
  const { weatherZip, setWeatherZip, weatherTempUnit, setWeatherTempUnit, fetchWeather } = useAppContext()
  // The fetch sits beside the setter in the commit callback, so it runs when useCommittedText
  // commits a text.
  const place = useCommittedText(weatherZip, text => {
    setWeatherZip(text)
    fetchWeather()
  })
  return (
    <>
      <TextField
        label={t('settings.weatherZipLabel')}
        placeholder={t('settings.weatherLocationPlaceholder')}
        autoComplete="off"
        {...place}
      />
      <Setting label={t('settings.weatherTempUnit')}>
        <ChoiceBar
          look="segments"
          label={t('settings.weatherTempUnit')}
          choices={[
            { value: 'fahrenheit', label: '°F' },
            { value: 'celsius', label: '°C' },
          ]}
          value={weatherTempUnit}
          onChange={unit => {
            // No degrees are converted here; a new unit asks for the weather again, just as a new
            // place does.
            setWeatherTempUnit(unit)
            fetchWeather()
          }}
        />
      </Setting>
    </>
  )
}

/** In the header, where there is room for it. */
export function HeaderWeather() {
  const { t } = useTranslation()
  const { weatherEnabled, setWeatherEnabled } = useAppContext()
  // WeatherPlace is unmounted, not hidden, when the switch goes off, so its field starts afresh
  // when the switch is turned on again.
  return (
    <SettingsGroup title={t('settings.weather')}>
      <Switch label={t('settings.showWeatherInHeader')} checked={weatherEnabled} onChange={setWeatherEnabled} />
      {weatherEnabled && <WeatherPlace />}
    </SettingsGroup>
  )
}
