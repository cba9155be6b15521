/** A month planned in one go, with its goals and subtasks. */
const burst = 1000
/** Per minute. An assistant that runs in circles changes more than that, somebody who talks with one doesn't. */
const steady = 5
const warnings = 20

/** Lets assistants change so much, and nothing more once they have gone on in spite of many warnings. */
export function createWriteLimit(now = Date.now) {
  let left = burst
  let last = now()
  let ignored = 0

  const isOver = () => ignored >= warnings

  return {
    isOver,
    /** Whether one more change is allowed. */
    take(): boolean {
      if (isOver()) return false
      const moment = now()
      left = Math.min(burst, left + ((moment - last) / 60_000) * steady)
      last = moment
      if (left === burst) ignored = 0
      if (left < 1) {
        ignored++
        return false
      }
      left--
      return true
    },
  }
}
