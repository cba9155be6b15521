/*
 * Moves a project's session on one date to another start or length. The outer component looks up
 * the project by the id in the shared modal state and mounts the dialog only while both are there.
 * The dialog keeps start and duration in minutes as its own state, shows them as clock times, and
 * turns the chosen times back into minutes. Shared data changes only on saving.
 */
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import type { Project } from '../../goals'
import { minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'
import { FrameTimes } from '../frames/FrameTimes'
import { sessionSpan } from './hyperZelvoSessions'

/** Moves a project's session on one date. */
export function HyperZelvoAdjustModal() {
  const { projects, hzAdjustModal } = useFeatureContext()
  const project = projects.find(({ id }) => id === hzAdjustModal?.projectId)
  return hzAdjustModal && project && <AdjustDialog project={project} date={hzAdjustModal.date} />
}

const leastMinutes = 15

/** "9:00" when nobody has said when. */
function usualSpan({ hyperzelvo }: Project, date: string) {
  const config = hyperzelvo ?? { enabled: false }
  // The raw time is looked at separately, with the date's override first, because the start from
  // sessionSpan does not tell whether a time was ever set.
  const isTimed = config.scheduledTimeOverrides?.[date] ?? config.scheduledTime
  const { start, duration } = sessionSpan(config, date)
  return { start: isTimed ? start : 9 * 60, duration }
}

function AdjustDialog({ project, date }: { project: Project; date: string }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const { saveHZAdjust, setHzAdjustModal } = useFeatureContext()
  // The span is worked out once, on mounting; later changes to the project do not overwrite what
  // the user has chosen here.
  const [{ start, duration }, setSpan] = useState(() => usualSpan(project, date))
  const close = () => setHzAdjustModal(null)
  // The end wraps at midnight: 23:30 with 60 minutes is 1410 + 60 = 1470, and 1470 % 1440 = 30, so
  // it reads as half past midnight.
  const times = { start: minutesToTime(start), end: minutesToTime((start + duration) % 1440) }

  // With 9:00 and 60 minutes, a start of 10:00 moves the end to 11:00, while an end of 9:05 is
  // raised to the least length and becomes 9:15.
  function choose(time: Partial<typeof times>) {
    // The length goes along with the start.
    if (time.start) setSpan({ start: timeToMinutes(time.start), duration })
    // An end after midnight stays when it is confirmed as it was.
    else if (time.end !== times.end)
      setSpan({ start, duration: Math.max(leastMinutes, timeToMinutes(time.end) - start) })
  }
  return (
    <Dialog title={t('focus.adjustSessionTime')} closeLabel={t('common.close')} onClose={close}>
      <p className="mb-4 text-soft">{t('frames.forDateOnly', { date })}</p>
      <FrameTimes {...times} startLabel={t('common.startTime')} format={formatTime} onChange={choose} />
      <div className="mt-6 flex justify-end gap-3">
        <Button onClick={close}>{t('common.cancel')}</Button>
        <Button
          look="primary"
          onClick={() => {
            saveHZAdjust(project.id, date, { time: times.start, duration })
            close()
          }}
        >
          {t('common.save')}
        </Button>
      </div>
    </Dialog>
  )
}
