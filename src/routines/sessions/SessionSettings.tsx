/*
 * Shows the page before a session starts: three fields for the phase lengths, the project's tasks
 * as a plain list, and the button that starts the timer. The lengths live in the shared hzClock
 * and change with every keystroke, so starting needs no separate step to save them. The tasks
 * cannot be ticked here; their boxes are only drawn.
 */
import { Check, Square } from 'lucide-react'
import { useState } from 'react'
import { useFeatureContext } from '../../core'
import type { Project } from '../../goals'
import { displayTitle } from '../../lib/titleText'
import { Button } from '../../ui/Button'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import { type FocusPhase, usualLengths } from '../focus/phaseTimer'
import { QuietPhoneHint } from '../focus/QuietPhoneHint'
import { SessionHeading, sessionButton } from './SessionHeading'

/** Before the timer starts: how long its phases are, and what there is to do. */
export function SessionSettings({ project, date }: { project: Project; date: string }) {
  const { t } = useTranslation()
  const { hzTasks, startHyperZelvoTimer } = useFeatureContext()
  return (
    <>
      <SessionHeading project={project}>
        <p className="text-soft">{date}</p>
      </SessionHeading>
      <section className="rounded-lg bg-surface p-5">
        <h3 className="mb-3 font-semibold">{t('focus.pomodoroTimer')}</h3>
        <div className="grid grid-cols-3 items-end gap-3">
          <LengthField phase="work" label={t('focus.workMin')} max={120} />
          <LengthField phase="shortBreak" label={t('focus.breakMin')} max={60} />
          <LengthField phase="longBreak" label={t('focus.longBreakMin')} max={60} />
        </div>
        <p className="mt-3 text-sm text-soft">{t('focus.longBreakEveryFourCycles')}</p>
      </section>
      <QuietPhoneHint>{t('focus.enableDoNotDisturb')}</QuietPhoneHint>
      {hzTasks.length === 0 ? (
        <p className="text-center text-soft">{t('focus.noProjectTasks')}</p>
      ) : (
        <section>
          <h3 className="mb-2 text-sm text-soft">
            {t('focus.tasksRemaining', { count: hzTasks.filter(task => !task.completed).length })}
          </h3>
          <ul className="grid grid-cols-1 gap-2">
            {hzTasks.map(({ id, title, completed }) => (
              <li key={id} className={`flex gap-3 ${completed ? 'text-soft line-through' : ''}`}>
                {completed ? (
                  <Check size={18} className="mt-1 shrink-0" />
                ) : (
                  <Square size={18} className="mt-1 shrink-0 text-soft" />
                )}
                <span className="wrap-anywhere">{displayTitle(title)}</span>
              </li>
            ))}
          </ul>
        </section>
      )}
      <Button autoFocus className={sessionButton} onClick={startHyperZelvoTimer}>
        {t('focus.startHyperZelvo')}
      </Button>
    </>
  )
}

interface LengthFieldProps {
  /**
   * Picks the entry to read and write in the lengths, and the usual length to fall back on.
   */
  phase: FocusPhase
  label: string
  /** Only suggested. */
  max: number
}

function LengthField({ phase, label, max }: LengthFieldProps) {
  const { lengths, setLengths } = useFeatureContext().hzClock
  // The text as typed while the field is being edited, null otherwise. Without it an emptied field
  // would at once show a number again, and nobody could clear it to type a new one.
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <TextField
      label={label}
      type="number"
      min={1}
      max={max}
      value={typed ?? lengths[phase]}
      onChange={({ target: { value } }) => {
        setTyped(value)
        // An empty field or a 0 falls back to the usual length, as NaN and 0 are both falsy; -5
        // becomes 1 and 25 stays 25. The maximum is not applied here, so 500 is stored as 500. The
        // other phases are copied unchanged.
        setLengths(present => ({ ...present, [phase]: Math.max(1, Number.parseInt(value, 10) || usualLengths[phase]) }))
      }}
      onBlur={() => setTyped(null)}
    />
  )
}
