import { readSession, writeSession } from '../../platform/sessionStore'
import type { PhaseLengths, PhaseTimer } from '../focus/phaseTimer'
import type { SessionFigures } from './sessionChanges'

export interface ProjectSession {
  projectId: string
  date: string
  page: 'settings' | 'timer' | 'leaving' | 'completed'
  /** When its timer was started; time that nobody was there for is taken out. */
  startedAt: number
  figures: SessionFigures | null
}

/** A running session as it was when it was last seen: a reload or a crash may come at any moment. */
interface RunningSession {
  session: ProjectSession
  timer: PhaseTimer
  lengths: PhaseLengths
  /** In ms. */
  seenAt: number
}

const key = 'tolvane-running-session'

export const noteRunning = (running: RunningSession | null) => writeSession(key, running && JSON.stringify(running))

export const readRunning = (): RunningSession | null => JSON.parse(readSession(key) ?? 'null')
