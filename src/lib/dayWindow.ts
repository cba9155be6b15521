/** The part of a day that the user means to be active. */
export interface DayWindow {
  start: string | null
  stop: string | null
}
