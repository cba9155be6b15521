/*
 * Shows the state of the connection, the last sync, what is pending and the report of the last
 * import. A line appears only when it has something to say, and the detailed counts are folded.
 */
import { useMomentText } from '../../core'
import { FigureList, FigureRow } from '../../ui/FigureList'
import { useTranslation } from '../../ui/useTranslation'
import type { TodoistImportReport } from '../todoistTypes'
import { Fold } from './Fold'
import { useTodoist } from './useTodoist'

/**
 * Each name is both a field of the report and the end of a translation key, so a new one needs
 * both.
 */
const counts = ['scanned', 'matched', 'added', 'updated', 'unchanged', 'suppressed', 'unknown'] as const

/**
 * The warning about unknown items stands outside the fold, to be seen without opening it.
 */
function Report({ report }: { report: TodoistImportReport }) {
  const { t } = useTranslation()
  return (
    <>
      <p>{t('todoist.locations', { calendar: report.calendar, inbox: report.inbox })}</p>
      <p>{t(`todoist.reasons.${report.reason}`)}</p>
      {report.unknown > 0 && <p className="text-gold">{t('todoist.unknownWarning')}</p>}
      <Fold title={t('todoist.result')}>
        <FigureList>
          {counts.map(name => (
            <FigureRow key={name} label={t(`todoist.counts.${name}`)}>
              {report[name]}
            </FigureRow>
          ))}
        </FigureList>
      </Fold>
    </>
  )
}

/** How the connection stands, and what the last import did. */
export function ImportResult() {
  const { t } = useTranslation()
  const momentText = useMomentText()
  const { connected, status, lastSynced, pending, report } = useTodoist()
  // The status paragraph stays in the page even without text, as screen readers announce changes
  // best in a live region that was already there. CSS hides it while empty.
  return (
    <div className="grid grid-cols-1 gap-2 text-sm">
      <p role="status" className="text-soft empty:hidden">
        {(connected || status !== 'idle') && `${t('todoist.status')}${t('common.colon')}${t(`todoist.${status}`)}`}
      </p>
      {lastSynced && <p className="text-soft">{t('todoist.last', { date: momentText(lastSynced) })}</p>}
      {pending > 0 && <p className="text-soft">{t('todoist.pending', { count: pending })}</p>}
      {report && <Report report={report} />}
    </div>
  )
}
