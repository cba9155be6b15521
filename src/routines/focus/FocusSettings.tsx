/*
 * Lets the user set the three phase lengths and look over the block's tasks before the session
 * starts. Each row reads and writes its own phase in the lengths of the shared focus clock, so a
 * change is in place at once and needs no saving. The start button calls startFocusTimer without
 * passing lengths or tasks, since both already live in the context.
 */
import { Minus, Plus, Target } from 'lucide-react'
import { useFeatureContext } from '../../core'
import { taskColorHex } from '../../lib/taskColors'
import { displayTitle } from '../../lib/titleText'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import type { FocusPhase } from './phaseTimer'
import { QuietPhoneHint } from './QuietPhoneHint'

/**
 * Minutes added or taken away by one press.
 */
const lengthStep = 5

/** What the session is about, and how long its phases are. */
export function FocusSettings() {
  const { t } = useTranslation()
  // The block may be empty; its section is then left out, and the session can be started all the
  // same.
  const { focusBlockTasks, startFocusTimer } = useFeatureContext()
  return (
    <>
      <h2 className="grid justify-items-center gap-3 text-2xl font-semibold">
        <Target size={44} strokeWidth={1.5} className="text-accent" />
        {t('focus.title')}
      </h2>
      <div className="grid gap-1 rounded-lg bg-surface p-3 pl-5">
        <LengthRow phase="work" label={t('focus.work')} />
        <LengthRow phase="shortBreak" label={t('focus.breakLabel')} />
        <LengthRow phase="longBreak" label={t('focus.longBreak')} />
      </div>
      {focusBlockTasks.length > 0 && (
        <section>
          <h3 className="mb-2 text-sm text-soft">{t('focus.tasksInBlock')}</h3>
          <ul className="grid grid-cols-1 gap-2">
            {focusBlockTasks.map(({ id, title, duration, color, nativeCalendarColor }) => (
              <li key={id} className="flex items-baseline gap-3">
                <span
                  className="size-2.5 shrink-0 rounded-full"
                  style={{ backgroundColor: taskColorHex(color, nativeCalendarColor) }}
                />
                <span className="grow wrap-anywhere">{displayTitle(title)}</span>
                {Boolean(duration) && (
                  <span className="shrink-0 text-sm text-soft">{t('voice.minutesShort', { count: duration })}</span>
                )}
              </li>
            ))}
          </ul>
        </section>
      )}
      <QuietPhoneHint>{t('focus.enableDnd')}</QuietPhoneHint>
      <Button look="primary" autoFocus onClick={startFocusTimer}>
        {t('focus.startSession')}
      </Button>
    </>
  )
}

function LengthRow({ phase, label }: { phase: FocusPhase; label: string }) {
  const { t } = useTranslation()
  // The lengths belong to the clock and not to this row, so the three rows write to one object.
  const { lengths, setLengths } = useFeatureContext().focusClock
  const minutes = lengths[phase]
  // Works from the present lengths, so quick presses add up, and copies the other phases
  // unchanged. The floor is one minute: 5 less 5 would be 0 and becomes 1, where the minus button
  // is disabled. From there plus leads to 6 and 11, not back to 5. Nothing here sets an upper
  // limit.
  const change = (by: number) => setLengths(present => ({ ...present, [phase]: Math.max(1, present[phase] + by) }))
  return (
    <fieldset aria-label={label} className="flex items-center">
      <span className="grow">{label}</span>
      <IconButton label="−" disabled={minutes === 1} onClick={() => change(-lengthStep)}>
        <Minus size={18} />
      </IconButton>
      <output className="w-16 text-center tabular-nums">{t('voice.minutesShort', { count: minutes })}</output>
      <IconButton label="+" onClick={() => change(lengthStep)}>
        <Plus size={18} />
      </IconButton>
    </fieldset>
  )
}
