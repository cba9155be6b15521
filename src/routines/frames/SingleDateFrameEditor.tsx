/*
 * Shows the form for a new frame that belongs to one date. Nothing is rendered until
 * quickAddFrameModal holds a date and a span, which then become the first values of the form. The
 * fields live in a kept form, so leaving the dialog and being done with it are two different
 * things. Saving first checks the frame against what that day already has.
 */
import { useState } from 'react'
import { useAppContext, useFeatureContext, useKeptForm } from '../../core'
import { dayAtNoon, minutesToTime } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { Dialog } from '../../ui/Dialog'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { FrameForm } from './FrameForm'
import { fieldsOfFrame, freeFrameColor, validateFrameOnDay } from './frameFields'

/** A frame for the date and the time that were chosen on a timeline. */
export function SingleDateFrameEditor() {
  const { quickAddFrameModal } = useFeatureContext()
  // Mounted only while there is a choice, so the hooks of the form have a date and a span from
  // their first run.
  return quickAddFrameModal && <DayFrameForm {...quickAddFrameModal} />
}

interface DayFrameFormProps {
  dateStr: string
  startMinutes: number
  endMinutes: number
}

function DayFrameForm({ dateStr, startMinutes, endMinutes }: DayFrameFormProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime, getFrameInstancesForDate } = useAppContext()
  const { saveFrame, setQuickAddFrameModal } = useFeatureContext()
  const instances = getFrameInstancesForDate(dateStr)
  // One key serves all dates. The days are emptied because fieldsOfFrame() gives Monday to Friday,
  // while this frame belongs to its singleDate alone.
  const {
    form: fields,
    isLeftOver,
    change,
    drop,
    end,
  } = useKeptForm('frame:day', () => ({
    ...fieldsOfFrame(),
    days: [],
    singleDate: dateStr,
    start: minutesToTime(startMinutes),
    end: minutesToTime(endMinutes),
    color: freeFrameColor(instances),
  }))
  const [problem, setProblem] = useState({ text: '' })
  // Closing the dialog doesn't end the kept form; saving and cancelling do, through close().
  const leave = () => setQuickAddFrameModal(null)
  const close = () => {
    end()
    leave()
  }
  const date = formatDateForLocale(dayAtNoon(dateStr), { dateStyle: 'full' }, language)

  function save() {
    // Without an id, saveFrame takes it for a new frame.
    const frame = { ...fields, label: fields.label.trim(), exceptions: {} }
    const text = validateFrameOnDay(frame, instances, t)
    // A new object on each attempt, even with the same text, as Problem scrolls into sight
    // whenever its object changes.
    setProblem({ text })
    if (text) return
    saveFrame(frame)
    close()
  }
  return (
    <Dialog
      level={70}
      title={t('frames.newFrame')}
      closeLabel={t('common.close')}
      onClose={leave}
      closesOnBackdrop={!fields.label}
    >
      <p className="mb-4 text-soft">{t('frames.forDateOnly', { date })}</p>
      <FrameForm
        fields={fields}
        onChange={change}
        isChanged={fields.label !== ''}
        notice={isLeftOver && <LeftOverNotice onDrop={drop} />}
        formatTime={formatTime}
        problem={problem}
        submitLabel={t('frames.createFrame')}
        onSubmit={save}
        onCancel={close}
      />
    </Dialog>
  )
}
