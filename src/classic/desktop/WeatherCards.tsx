/*
 * Shows the present weather and, beside it, a forecast whose length depends on both the number of
 * visible days and the window's width. Without weather data, or with the weather turned off,
 * nothing is drawn.
 */
import { useAppContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'

/** The weather of today and, where there is room, of the next days. */
export function WeatherCards() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { weather, weatherEnabled, visibleDays } = useAppContext()
  if (!weather || !weatherEnabled) return null
  const { icon, unit, temp, high, low, forecast, condition } = weather
  // One visible day gives no forecast, two give three days and three give five. Width then limits
  // them further: the first three appear from 76.875rem, the fourth and fifth from 90rem, so a
  // narrow window may show none of them.
  const days = visibleDays < 2 ? [] : forecast.slice(0, visibleDays === 3 ? 5 : 3)
  return (
    <div className="flex items-center gap-3 rounded-md max-lg:hidden bg-ground px-3 py-1 text-xs/4 text-soft">
      <p title={t(`app.weatherConditions.${condition}`)} className="flex items-center gap-2 py-1.5">
        <span className="text-2xl/8">{icon}</span>
        <span>
          <strong className="block text-base/5 text-ink">
            {temp}°{unit === 'celsius' ? 'C' : 'F'}
          </strong>
          {t('app.weatherHighLow', { high, low })}
        </span>
      </p>
      {days.map(({ date, icon, high, low }, index) => (
        <p key={date} className={`hidden text-center ${index < 3 ? 'min-[76.875rem]:block' : 'min-[90rem]:block'}`}>
          {formatDateForLocale(dayAtNoon(date), { weekday: 'short' }, language)}
          <span className="block text-sm/4">{icon}</span>
          <strong className="text-ink">{high}°</strong> {low}°
        </p>
      ))}
    </div>
  )
}
