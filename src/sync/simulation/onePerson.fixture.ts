import fc from 'fast-check'
import { toInstant } from '../../lib/mergeStamp'
import type { Task } from '../../tasks'
import type { SyncData } from '../merge/syncData'
import { clocks, type Done, stepsWith, type Transport, World } from './history.fixture'

// Somebody ticks a task and takes that back, and gives it one of two titles. They use one device after the other, and only one
// that has their last edit. So nothing that they have taken back may return, whatever gets lost on the way.

const taskOf = ({ tasks }: SyncData) => (tasks as Task[])[0]
const shown = (task?: Task) => [task?.title, task?.completed === true].join()

class Person extends World {
  private last: Task | undefined

  protected do({ device, deed, choice }: Done) {
    const task = taskOf(this.planners()[device] ?? {})
    const hasLast =
      shown(task) === shown(this.last) && toInstant(task?.lastModified) >= toInstant(this.last?.lastModified)
    if (!hasLast) return
    super.do({ device, deed: this.last ? deed : 'planTask', choice }, choice % 3 ? 'Tea' : 'Milk')
    this.last = taskOf(this.planners()[device] ?? {})
  }

  faults = () =>
    this.planners().flatMap(data =>
      shown(taskOf(data)) === shown(this.last) ? [] : `${shown(taskOf(data))}, not ${shown(this.last)}`,
    )
}

/** `circumstances`: what `openTransport` is given. */
export const lastEditsStand = <C>(
  circumstances: fc.Arbitrary<C>,
  openTransport: (circumstances: C) => Transport | Promise<Transport>,
) =>
  fc.asyncProperty(
    circumstances,
    clocks,
    stepsWith(['tick', 'renamePlanned'], 40),
    async (circumstances, offsets, history) => {
      const person = new Person(await openTransport(circumstances), offsets)
      await person.live(history)
      await person.settle(20)
      if (person.faults().length > 0) throw new Error(person.faults().join('\n'))
    },
  )
