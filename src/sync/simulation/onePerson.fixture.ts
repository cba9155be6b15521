import fc from 'fast-check'
import { toInstant } from '../../lib/mergeStamp'
import type { Task } from '../../tasks'
import type { SyncData } from '../merge/syncData'
import { clocks, type Done, type Fate, type Step, stepsWith, type Transport, World } from './history.fixture'

// Somebody ticks a task or its subtasks and takes that back, gives them one of two titles, writes into the task and deletes some
// of that. They use one device after the other, and only one that has their last edit. So nothing that they have taken back may
// return, whatever gets lost on the way.

const taskOf = ({ tasks }: SyncData) => (tasks as Task[])[0]
const subtasksOf = (task?: Task) =>
  (task?.subtasks ?? []).map(({ id, title, completed }) => `${id}:${title}:${completed}`)
const wordsOf = (task?: Task) => [task?.notes ?? '', ...subtasksOf(task)].join(' ').split(/\s+/)
const shown = (task?: Task) => [task?.title, task?.completed === true, ...wordsOf(task).sort()].join()

const titling = ['planTask', 'renamePlanned', 'renameSubtask']

class Person extends World {
  private last: Task | undefined

  protected do({ device, deed: wish, choice }: Done) {
    const task = taskOf(this.planners()[device] ?? {})
    const hasLast =
      shown(task) === shown(this.last) && toInstant(task?.lastModified) >= toInstant(this.last?.lastModified)
    if (!hasLast) return
    const deed = this.last ? wish : 'planTask'
    const title = choice % 3 ? 'Tea' : 'Milk'
    super.do({ device, deed, choice }, titling.includes(deed) ? title : undefined)
    this.last = taskOf(this.planners()[device] ?? {})
  }

  faults = () =>
    this.planners().flatMap(data =>
      shown(taskOf(data)) === shown(this.last) ? [] : `${shown(taskOf(data))}, not ${shown(this.last)}`,
    )
}

const changes = ['tick', 'renamePlanned', 'tickFirstSubtask', 'tickLastSubtask', 'renameSubtask']
const typing = ['typeInPlanned', 'deleteFirstLine', 'addSubtaskToPlanned', 'deleteSubtask', 'bringBackSubtask']

/** Somebody also writes into a task that all devices know. `fate`: what may become of a sync. */
export const writing = (fate?: fc.Arbitrary<Fate>): fc.Arbitrary<Step[]> =>
  stepsWith([...changes, ...typing], 40, fate).map(steps => [
    { device: 0, deed: 'planTask', choice: 0 },
    'all meet',
    ...steps,
  ])

/** `circumstances`: what `openTransport` is given. */
export const lastEditsStand = <C>(
  circumstances: fc.Arbitrary<C>,
  openTransport: (circumstances: C) => Transport | Promise<Transport>,
  life = stepsWith(changes, 40),
) =>
  fc.asyncProperty(circumstances, clocks, life, async (circumstances, offsets, history) => {
    const person = new Person(await openTransport(circumstances), offsets)
    await person.live(history)
    await person.settle(20)
    if (person.faults().length > 0) throw new Error(person.faults().join('\n'))
  })
