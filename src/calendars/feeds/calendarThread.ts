import { inThread } from '../../platform/thread'
import type { CalendarTexts } from './calendarTexts'

/** The window's way to the kept calendars. */
export const calendarThread = inThread<CalendarTexts>(
  () => new Worker(new URL('./calendarWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./calendarTexts')).calendarTexts,
)
