// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { noteUnanswered, unansweredTicks } from './unansweredTicks'

// Both notes share one entry, and the later one has replaced its id. Ending the earlier finds
// another id there and leaves the entry alone.
it('still waits for the answer to a later tick of a to-do when an earlier one has got its own', () => {
  const address = 'https://calendar.example/tasks'
  const [earlier, later] = [noteUnanswered('Milk', address), noteUnanswered('Milk', address)]
  const waiting = () => unansweredTicks(address).map(({ tick }) => tick)
  earlier.end()
  expect(waiting()).toEqual(['Milk'])
  later.end()
  expect(waiting()).toEqual([])
})
