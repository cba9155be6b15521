/*
 * Shows a dialog for the date held in focusLogModalDate, with figures for that day above a bar
 * chart and sums for seven days. The day's figures come straight from focusLog, while focusWeek
 * works out the bars and the sums from the same log. Either group of tiles gives way to a line of
 * text when its minutes are zero. Closing sets the date back to null, which takes the dialog away.
 */
import { Target } from 'lucide-react'
import { useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { formatDateForLocale } from '../../lib/localeText'
import { Dialog } from '../../ui/Dialog'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { focusWeek } from './focusWeek'

/** The focused work of a day and of the week that ends with it. */
export function FocusLogModal() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { focusLog, focusLogModalDate: date, setFocusLogModalDate } = useFeatureContext()
  // The date doubles as the open state. This return has to stay below the hooks, since React needs
  // them called in the same order on each render.
  if (!date) return null
  // A date without an entry in the log reads as zeros and so leads to the text for no sessions. An
  // entry with sessions but no minutes does the same, because totalMinutes alone decides.
  const { totalMinutes = 0, sessions = 0, tasksCompleted = 0 } = focusLog[date] ?? {}
  const { days, total, average, streak } = focusWeek(focusLog, date, language)
  return (
    <Dialog
      title={t('app.focusLog')}
      closeLabel={t('common.close')}
      focusesClose
      onClose={() => setFocusLogModalDate(null)}
    >
      <p className="flex items-center gap-2 text-soft">
        <Target size={18} />
        {formatDateForLocale(dayAtNoon(date), { weekday: 'long', month: 'short', day: 'numeric' }, language)}
      </p>
      <h3 className="mt-5 mb-2 font-semibold">{t('app.thisDay')}</h3>
      {totalMinutes > 0 ? (
        <Tiles
          tiles={[
            [formatDuration(totalMinutes, t), t('app.focusTime')],
            [sessions, t('app.sessionLabel', { count: sessions })],
            [tasksCompleted, t('app.taskDoneLabel', { count: tasksCompleted })],
          ]}
        />
      ) : (
        <p className="text-soft">{t('app.noFocusSessions')}</p>
      )}
      <h3 className="mt-6 mb-2 font-semibold">{t('app.last7Days')}</h3>
      <ul className="mb-4 grid grid-cols-7 gap-2">
        {days.map(day => (
          <li
            key={day.date}
            aria-label={`${formatDateForLocale(dayAtNoon(day.date), { weekday: 'long' }, language)}${t('common.colon')}${formatDuration(day.minutes, t)}`}
            className="grid justify-items-center gap-1 text-xs"
          >
            <span aria-hidden className="flex h-24 w-full items-end">
              <span
                className={`w-full rounded-sm ${barLook(day.minutes, day.date === date)}`}
                style={{ height: day.height }}
              />
            </span>
            <span aria-hidden className={day.date === date ? 'font-bold text-purple' : 'text-soft'}>
              {day.initial}
            </span>
          </li>
        ))}
      </ul>
      {total > 0 ? (
        <Tiles
          tiles={[
            [formatDuration(total, t), t('app.totalLabel')],
            [formatDuration(average, t), t('app.averagePerActiveDay')],
            [t('app.daysShort', { count: streak }), t('app.streakLabel')],
          ]}
        />
      ) : (
        <p className="text-soft">{t('app.noFocusLast7')}</p>
      )}
    </Dialog>
  )
}

/**
 * Zero is asked first, so a day without work stays grey even when it is the one the dialog is
 * about. With 25 minutes, that day gets the strong purple and the others the pale one.
 */
function barLook(minutes: number, isShown: boolean): string {
  if (minutes === 0) return 'bg-[light-dark(#e7e5e4,#374151)]'
  return isShown ? 'bg-[#a855f7]' : 'bg-[light-dark(#c4b5fd,#7c3aed80)]'
}

/**
 * Labels serve as keys, so they must differ within one row. The term comes first in the markup, as
 * a description list wants it, and the reversed column puts the figure above it.
 */
const Tiles = ({ tiles }: { tiles: [figure: string | number, label: string][] }) => (
  <dl className="grid grid-cols-3 gap-2">
    {tiles.map(([figure, label]) => (
      <div key={label} className="flex flex-col-reverse justify-end rounded-md bg-well px-2 py-2.5 text-center">
        <dt className="text-xs text-soft">{label}</dt>
        <dd className="text-lg font-semibold">{figure}</dd>
      </div>
    ))}
  </dl>
)
