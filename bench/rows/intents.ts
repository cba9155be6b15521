/*
 * Measures what it adds to a tick and its undo when sibling apps are told of them. Two planners
 * with the same tasks are compared, and only the second has the setting switched on, so the limit
 * applies to the difference between them.
 */
import { tenYears } from '../planners'
import { manyRounds } from '../rounds'
import { type Scene, wholeWork } from '../scene'
import { addedUnder } from '../table'
import { complete, undo } from './editing'

/** Every tenth of 5,000 tasks came from a sibling app. */
function shared() {
  // A remainder of zero picks the tasks at 0, 10, 20 and so on. The others are passed on as they
  // are, without an origin.
  const planner = tenYears()
  const origin = (index: number) => ({ source_app: 'app.lifezelvo', source_entity_id: String(index) })
  return {
    ...planner,
    tasks: planner.tasks.map((task, index) => (index % 10 ? task : { ...task, ...origin(index) })),
  }
}

/** The first planner tells nobody of its changes. */
export const toldChanges: Scene = {
  address: '/?layout=classic',
  compared: [shared(), { ...shared(), settings: { 'tolvane-icloud-intents-enabled': true } }],
  async round(tab) {
    await complete(tab, 'sibling apps hear of a tick')
    await undo(tab, 'sibling apps hear of an undo')
  },
  measures: [{ ...wholeWork, limits: [addedUnder(7)] }],
  rounds: manyRounds,
}
