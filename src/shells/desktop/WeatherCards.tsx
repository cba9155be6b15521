/*
 * Shows today's weather as a card, followed by small forecast cards that a narrow window hides
 * through CSS. Nothing is drawn while the weather is switched off or has not arrived.
 */
import { useAppContext } from '../../core'

/** The weather of today and, where there is room, of the next days. */
export function WeatherCards() {
  const { weather, weatherEnabled, weatherTempUnit, visibleDays } = useAppContext()
  if (!weather || !weatherEnabled) return null
  const { icon, temp, high, low, forecast, condition } = weather
  // One visible day gets no forecast, three get up to five entries, and other counts from two up
  // get up to three: a week of 7 shows 3.
  const days = visibleDays < 2 ? [] : forecast.slice(0, visibleDays === 3 ? 5 : 3)
  return (
    <>
      <div title={condition} className="flex items-center gap-2 rounded-md bg-well px-3 py-1.5">
        <span className="text-2xl/8">{icon}</span>
        <p className="text-xs/4 text-soft">
          <strong className="block text-base/5 text-ink">
            {temp}°{weatherTempUnit === 'celsius' ? 'C' : 'F'}
          </strong>
          H: {high}° L: {low}°
        </p>
      </div>
      {days.map(({ day, icon, high, low }) => (
        <p key={day} className="hidden rounded-md bg-well px-2 py-1 text-center text-xs/4 text-soft min-[1230px]:block">
          {day}
          <span className="block text-base/5">{icon}</span>
          <strong className="text-ink">{high}°</strong> {low}°
        </p>
      ))}
    </>
  )
}
