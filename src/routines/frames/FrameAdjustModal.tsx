/*
 * Shows a dialog that gives one frame other times on a single date. The frame to adjust lies in
 * the shared frameAdjustModal state: while it is set the dialog stands, and close sets it back to
 * null. The chosen times stay in the dialog's own state until save hands them on together with the
 * frame's id and its date.
 */
import { useState } from 'react'
import { useFeatureContext } from '../../core'
import type { FrameInstance } from '../../lib/busyTime'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'
import { FrameTimes } from './FrameTimes'
import { Problem } from './Problem'

/** Moves a frame on one date. */
export function FrameAdjustModal() {
  const { frameAdjustModal } = useFeatureContext()
  return frameAdjustModal && <AdjustDialog frame={frameAdjustModal} />
}

function AdjustDialog({ frame: { frameId, date, ...frame } }: { frame: FrameInstance }) {
  const { t } = useTranslation()
  const { saveFrameAdjust, setFrameAdjustModal } = useFeatureContext()
  // FrameTimes reports one side at a time, so each change is merged into this pair and the other
  // side stays.
  const [span, setSpan] = useState({ start: frame.start, end: frame.end })
  const [problem, setProblem] = useState({ text: '' })
  const close = () => setFrameAdjustModal(null)

  // Times compare as text, which works because "HH:MM" has leading zeros: "09:00" < "12:00", and
  // "24:00" comes after "23:30".
  function save() {
    // Such a frame would not be drawn, and with it would go the menu that could mend it.
    if (span.start >= span.end) return setProblem({ text: t('frames.endAfterStart') })
    saveFrameAdjust(frameId, date, span)
    close()
  }
  return (
    <Dialog title={t('frames.adjustTime')} closeLabel={t('common.close')} onClose={close}>
      <div className="grid grid-cols-1 gap-4">
        <p className="text-soft">{t('frames.forDateOnly', { date })}</p>
        <Problem problem={problem} />
        <FrameTimes {...span} onChange={time => setSpan(chosen => ({ ...chosen, ...time }))} />
        <div className="flex justify-end gap-3">
          <Button onClick={close}>{t('common.cancel')}</Button>
          <Button look="primary" onClick={save}>
            {t('common.save')}
          </Button>
        </div>
      </div>
    </Dialog>
  )
}
