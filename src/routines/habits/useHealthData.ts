/*
 * Feeds habits from the phone's health data. A refresh first asks for the permissions and drops
 * today's counts of kinds just withdrawn, then imports the last days and raises counts where the
 * phone has more. It runs on mount, when the page returns to the foreground and when the global
 * permission callback is called; a changed list of fed habits runs the import alone.
 */
import { useEffect } from 'react'
import { onForeground, type SharedSetter, useCommands, useSharedState } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { askPhone, isIosShell, phoneBridge } from '../../platform/bridges'
import { getDeviceId } from '../../platform/deviceId'
import { isTrayWindow } from '../../platform/trayWindow'
import type { Habit, HabitLogs } from './habits'
import { type HealthKind, type HealthPerms, healthPlatform, importHealth, withoutWithdrawn } from './healthImport'

interface HealthDataInput {
  /** Those that this phone may count: never another user's. */
  fedHabits: Habit[]
  setHabits: SharedSetter<Habit[]>
  setHabitLogs: SharedSetter<HabitLogs>
}

function readFromPhone(kind: HealthKind, date: string): number | null {
  const answer = (kind === 'steps' ? askPhone('getSteps', date) : askPhone('getSleep', date)) as {
    steps?: number
    durationMinutes?: number
  } | null
  // No answer stays null and is skipped by the import. An answer without a usable number becomes
  // 0, which cannot raise a count.
  return answer && (Number(kind === 'steps' ? answer.steps : answer.durationMinutes) || 0)
}

/**
 * Without a bridge, or when a check throws, the earlier permissions stand, so a failed question is
 * not taken for a withdrawal.
 */
function askPermissions(before: HealthPerms): HealthPerms {
  const phone = phoneBridge()
  if (!phone) return before
  try {
    // A check that the bridge doesn't have yields undefined and so counts as not granted.
    return { steps: phone.checkStepsPermission?.() === 'granted', sleep: phone.checkSleepPermission?.() === 'granted' }
  } catch {
    return before
  }
}

/** Lets the phone's health data count steps and sleep: after each change of the habits, and when the page is back. */
export function useHealthData({ fedHabits, setHabits, setHabitLogs }: HealthDataInput) {
  const [healthPerms, setHealthPerms] = useSharedState<HealthPerms>({ steps: null, sleep: null })

  const { refreshHealth, importNow } = useCommands({
    refreshHealth() {
      // Must be read before the new permissions are written, or no withdrawal could be noticed.
      const before = setHealthPerms.now()
      const perms = askPermissions(before)
      if (perms.steps !== before.steps || perms.sleep !== before.sleep) setHealthPerms(perms)
      // Only a change from granted to refused counts; from null to refused, nothing is dropped.
      const withdrawn = (['steps', 'sleep'] as const).filter(kind => before[kind] && !perms[kind])
      setHabitLogs(logs => withoutWithdrawn(logs, fedHabits, withdrawn, toDateKey(new Date())))
    },
    importNow() {
      if (!phoneBridge() || isTrayWindow()) return
      const { name: platform, source } = healthPlatform(isIosShell())
      const now = new Date()
      const imported = importHealth({
        habits: fedHabits,
        logs: setHabitLogs.now(),
        perms: setHealthPerms.now(),
        source,
        today: toDateKey(now),
        read: readFromPhone,
      })
      // This also ends the cycle: marking habits below makes a new `fedHabits`, which imports
      // again, and that second pass finds nothing higher.
      if (!imported) return
      setHabitLogs(imported.logs)
      // Counts raised only on earlier days are kept, but don't mark a habit as freshly synced.
      if (imported.syncedIds.length === 0) return
      const lastAutoSync = { deviceId: getDeviceId(), platform, timestamp: now.toISOString() }
      // Not stamped as a change: else the import of a phone that has slept would win over what was edited meanwhile.
      setHabits(list => list.map(habit => (imported.syncedIds.includes(habit.id) ? { ...habit, lastAutoSync } : habit)))
    },
  })

  useEffect(() => {
    const refresh = () => {
      // Goes first because the import reads the permissions it writes; otherwise counts just
      // dropped could be read in again.
      refreshHealth()
      importNow()
    }
    refresh()
    globalThis.__onHealthPermResult = refresh
    const stop = onForeground(refresh)
    return () => {
      stop()
      globalThis.__onHealthPermResult = undefined
    }
  }, [refreshHealth, importNow])

  // A new habit is fed at once.
  useEffect(() => importNow(), [fedHabits, importNow])

  return { healthPerms }
}
