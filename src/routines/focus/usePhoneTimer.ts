import { useEffect } from 'react'
import { addDeepLinkRoutes } from '../../core'
import { isAndroidShell, phoneBridge } from '../../platform/bridges'
import { type PhaseTimer, secondsLeft } from './phaseTimer'

const pollMs = 500

interface TimerButtons {
  setRunning(isRunning: boolean): void
  stop(): void
}

/** Android shows the timer in a notification, whose buttons are asked for. */
export function usePhoneTimer(timer: PhaseTimer | null, { setRunning, stop }: TimerButtons): void {
  useEffect(() => {
    if (!timer || !isAndroidShell()) return
    const { phase, endsAt, cycleCount } = timer
    try {
      phoneBridge()?.showFocusTimerNotification?.(phase, secondsLeft(timer, Date.now()), endsAt === null, cycleCount)
    } catch {
      // The timer runs without it.
    }
  }, [timer])

  const isOn = timer !== null
  useEffect(() => {
    if (!isOn) return
    const answers = {
      'focus-pause': () => setRunning(false),
      'focus-resume': () => setRunning(true),
      'focus-stop': stop,
    }
    // What was pressed while the page slept comes with the other requests of the phone.
    const endRoutes = addDeepLinkRoutes(answers)
    if (!isAndroidShell()) return endRoutes
    const poll = setInterval(() => {
      const pressed = phoneBridge()?.getFocusPendingAction?.()
      if (pressed && Object.hasOwn(answers, pressed)) answers[pressed as keyof typeof answers]()
    }, pollMs)
    return () => {
      endRoutes()
      clearInterval(poll)
      phoneBridge()?.dismissFocusTimerNotification?.()
    }
  }, [isOn, setRunning, stop])
}
