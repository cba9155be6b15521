import { useEffect, useMemo } from 'react'
import { useCommands, useSharedState, useWatchableState } from '../../core'
import { startSteadyTicks } from '../../platform/steadyTicks'
import {
  firstPhase,
  nextPhase,
  type PhaseTimer,
  passPhases,
  pausedTimer,
  resumedTimer,
  roundMs,
  usualLengths,
} from './phaseTimer'

interface PhaseEvents {
  playFocusSound(sound: 'work' | 'break'): void
  /** After each look at the clock that found phases over. */
  onPhasesEnded?(ended: PhaseTimer[]): void
  /** Another window counts: this one only shows the timer. */
  isFollowing?(timer: PhaseTimer): boolean
  /** Nobody was there since that moment, for longer than a whole round. */
  onAbsence(since: number): void
}

export type PhaseClock = ReturnType<typeof usePhaseTimer>

/** Runs a timer of phases. Its state changes with each phase, not with each second. */
export function usePhaseTimer({ playFocusSound, onPhasesEnded, isFollowing, onAbsence }: PhaseEvents) {
  const [lengths, setLengths] = useSharedState(usualLengths)
  const [timer, setTimer] = useSharedState<PhaseTimer | null>(null)
  /** When the clock was last looked at: several times a second, and only figures are drawn by it. */
  const [seenAt, setSeenAt] = useWatchableState(0)

  function show(next: PhaseTimer, now: number) {
    setSeenAt(now)
    setTimer(next)
  }
  const playPhase = ({ phase }: PhaseTimer) => playFocusSound(phase === 'work' ? 'work' : 'break')

  /** The timer as it stands now; null when there is none any more. */
  function catchUp(): PhaseTimer | null {
    const now = Date.now()
    const present = setTimer.now()
    if (!present) return null
    const since = setSeenAt.now()
    const wasAway = now - since > roundMs(setLengths.now())
    if (isFollowing?.(present)) {
      // This window may have to count next.
      if (!wasAway) setSeenAt(now)
      return present
    }
    if (wasAway) {
      setSeenAt(now)
      onAbsence(since)
      return setTimer.now()
    }
    const { timer: next, ended } = passPhases(present, setLengths.now(), now)
    show(next, now)
    if (ended.length > 0) {
      playPhase(next)
      onPhasesEnded?.(ended)
    }
    return next
  }

  const commands = useCommands({
    /** The latest timer, for events. */
    now: setTimer.now,
    catchUp,
    start() {
      const now = Date.now()
      show(firstPhase(setLengths.now(), now), now)
      playFocusSound('work')
    },
    setRunning(isRunning: boolean) {
      const present = catchUp()
      if (!present || isRunning === (present.endsAt !== null)) return
      const now = Date.now()
      show(isRunning ? resumedTimer(present, now) : pausedTimer(present, now), now)
    },
    /** As if it had been paused then. */
    pauseSince(moment: number) {
      const present = setTimer.now()
      if (present) show(pausedTimer(present, moment), Date.now())
    },
    skip(isHeard = false) {
      const present = catchUp()
      if (!present) return
      const next = nextPhase(present, setLengths.now(), Date.now())
      show(next, Date.now())
      if (isHeard) playPhase(next)
    },
    stop: () => setTimer(null),
    /** As it stands in another window. */
    follow: (timer: PhaseTimer) => show(timer, Date.now()),
  })

  const isOn = timer !== null
  useEffect(() => (isOn ? startSteadyTicks(commands.catchUp) : undefined), [isOn, commands])

  return useMemo(
    () => ({ timer, seenAt, lengths, setLengths, ...commands }),
    [timer, seenAt, lengths, setLengths, commands],
  )
}
