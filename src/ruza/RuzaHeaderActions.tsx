/*
 * Draws the icon buttons of the header. The first flips a stored preference directly; the others
 * only send a named action through sendHeaderAction and leave the work to whoever listens, so this
 * component needs no props.
 */
import { ChartNoAxesColumn, Columns2, ListChecks, Plus } from 'lucide-react'
import { useFeatureContext } from '../core'
import { IconButton } from '../ui/IconButton'
import { useTranslation } from '../ui/useTranslation'
import { sendHeaderAction } from './headerActions'
import { useRuzaPreference } from './useRuzaPreference'

/** What a phone has in the row of the date, where a desk has it beside the lanes. */
export function RuzaHeaderActions() {
  const { t } = useTranslation()
  // Loaded and writable are told apart: records that can be read but not changed still allow the
  // check, though not a new Do. The statistics wait for neither.
  const { ruzaLoaded, ruzaWritable } = useFeatureContext()
  const [isBalanced, toggleBalanced] = useRuzaPreference('mobile-balanced')
  return (
    <div className="flex shrink-0 items-center border-l touch-unscaled">
      <IconButton label={t('ruza.mobile.balanced')} aria-pressed={isBalanced} onClick={toggleBalanced}>
        <Columns2 size={20} />
      </IconButton>
      <IconButton label={t('ruza.check.button')} disabled={!ruzaLoaded} onClick={() => sendHeaderAction('check')}>
        <ListChecks size={20} />
      </IconButton>
      <IconButton label={t('ruza.statistics.button')} onClick={() => sendHeaderAction('statistics')}>
        <ChartNoAxesColumn size={20} />
      </IconButton>
      <IconButton label={t('ruza.view.addDo')} disabled={!ruzaWritable} onClick={() => sendHeaderAction('add')}>
        <Plus size={20} />
      </IconButton>
    </div>
  )
}
