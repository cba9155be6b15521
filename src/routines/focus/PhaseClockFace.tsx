/*
 * Draws a phase timer as a ring with a countdown, a row of dots for the cycles, and buttons to
 * pause, resume or skip. The timer holds the state, and the clock offers the current moment and
 * the switch for running. Only the countdown watches that moment, which keeps the dots and buttons
 * out of its updates.
 */
import { Pause, Play, SkipForward } from 'lucide-react'
import { useWatchedPart } from '../../core'
import { IconButton } from '../../ui/IconButton'
import { ProgressRing } from '../../ui/ProgressRing'
import { useTranslation } from '../../ui/useTranslation'
import { countdownText, cycleStates, type PhaseTimer, secondsLeft } from './phaseTimer'
import type { PhaseClock } from './usePhaseTimer'

/** A colour as classes: what stands in it, and what is filled with it. */
interface PhaseTone {
  /**
   * The ring draws in currentColor and takes its colour from this class.
   */
  text: string
  /**
   * Used for the dots that are not ahead and for the round button.
   */
  fill: string
}

interface PhaseClockFaceProps {
  clock: PhaseClock
  timer: PhaseTimer
  tone: PhaseTone
  onSkip(): void
}

/** What is left of the phase, and how to stop it or go on. */
export function PhaseClockFace({ clock, timer, tone, onSkip }: PhaseClockFaceProps) {
  const { t } = useTranslation()
  // A paused timer has no end, so endsAt tells both which icon to show and what the button asks of
  // the clock.
  const isRunning = timer.endsAt !== null
  return (
    <div className="grid justify-items-center gap-5">
      <Countdown clock={clock} timer={timer} tone={tone} />
      <div aria-hidden className="flex gap-2.5">
        {cycleStates(timer).map((state, cycle) => (
          <span
            key={cycle}
            className={`size-2.5 rounded-full ${state === 'ahead' ? 'bg-well' : tone.fill} ${state === 'running' ? 'opacity-60 motion-safe:animate-pulse' : ''}`}
          />
        ))}
      </div>
      <div className="flex items-center gap-3 pl-14">
        <IconButton
          autoFocus
          label={t(isRunning ? 'focus.pause' : 'focus.resume')}
          onClick={() => clock.setRunning(!isRunning)}
          className={`size-16! rounded-full! text-ground! hover:opacity-85 ${tone.fill}`}
        >
          {isRunning ? <Pause size={26} fill="currentColor" /> : <Play size={26} fill="currentColor" />}
        </IconButton>
        <IconButton label={t('focus.skipPhase')} onClick={onSkip}>
          <SkipForward size={22} />
        </IconButton>
      </div>
    </div>
  )
}

/** The one thing that is drawn each second. */
function Countdown({ clock, timer, tone }: Omit<PhaseClockFaceProps, 'onSkip'>) {
  // Seconds become milliseconds before they are divided by the length of the phase: 600 seconds
  // left of 1,500,000 ms is 0.4, so the ring shows what remains, not what has passed.
  const seconds = useWatchedPart(clock.seenAt, moment => secondsLeft(timer, moment))
  return (
    <div className="grid place-items-center each:col-start-1 each:row-start-1">
      <ProgressRing
        size={248}
        radius={118}
        strokeWidth={6}
        progress={(seconds * 1000) / timer.lengthMs}
        color="currentColor"
        className={tone.text}
      />
      <p role="timer" className="text-4xl font-light tabular-nums">
        {countdownText(seconds)}
      </p>
    </div>
  )
}
