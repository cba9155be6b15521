import { followDeepLink, isPageBusy, useCommands } from '../core'
import { type DesktopSpace, deletedGoalIdsKey } from '../goals'
import { readTombstones, replaceTombstones } from '../platform/tombstones'
import { deletedTaskIdsKey, type PlansAccess, plansToChange, storePlans } from '../tasks'
import type { Handled, IntentLists, IntentResult } from './handlers/handled'
import type { OpenTab } from './protocol'

export interface IntentPlannerInput extends PlansAccess {
  setMobileActiveTab(tab: Exclude<OpenTab, 'zelvo'>): void
  setTabletActiveTab(tab: 'zelvo' | 'inbox'): void
  setDesktopSpace(space: DesktopSpace): void
}

/** The planner as events act on it. */
export function useIntentPlanner(input: IntentPlannerInput) {
  function openTab(tab: OpenTab): void {
    // The calm layout has another overview, and of these tabs only the inbox.
    followDeepLink(`tolvane://overview?tab=${tab}`)
    input.setMobileActiveTab(tab === 'zelvo' ? 'tolvane' : tab)
    if (tab === 'zelvo' || tab === 'inbox') input.setTabletActiveTab(tab)
    input.setDesktopSpace(tab === 'goals' ? 'goals' : 'calendar')
  }

  return useCommands({
    openTab,
    change(
      step: (lists: IntentLists) => Handled,
      comesAgain = false,
    ): { result: IntentResult; isStored: boolean } | null {
      const plans = plansToChange(input)
      if (!plans) return null
      const { lists = {}, result } = step({
        ...plans,
        deletedTaskIds: readTombstones(deletedTaskIdsKey) ?? {},
        deletedGoalIds: readTombstones(deletedGoalIdsKey) ?? {},
      })
      // First the deletions: without room for them everything stays.
      if (lists.deletedGoalIds && !replaceTombstones(deletedGoalIdsKey, lists.deletedGoalIds)) {
        return { result, isStored: false }
      }
      // The mark of a tick comes after it: alone, it would keep the event from acting again.
      const isStored =
        storePlans(input, lists, comesAgain ? plans : lists) &&
        (!lists.deletedTaskIds || replaceTombstones(deletedTaskIdsKey, lists.deletedTaskIds))
      // Nobody who is typing is led away.
      if (result._normalized && !isPageBusy()) openTab(result._normalized.tab)
      return { result, isStored }
    },
  })
}
