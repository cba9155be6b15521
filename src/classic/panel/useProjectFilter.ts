import { useLayoutEffect, useState } from 'react'
import { type SharedSetter, useCommands, useSharedState } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import type { ChipReach } from '../../views'

// The chip with a project's name shows that project alone, on the timelines and in the inbox, until it is pressed again
// or another date is chosen. The inbox filters that it needs lie over the user's own, which stay as they are stored.

interface InboxFilters {
  inboxPriorityFilter: number
  hideCompletedInbox: boolean
  hideProjectTasksInbox: boolean
  hideStandaloneTasksInbox: boolean
  inboxProjectFilter: string[]
}

type Setters = { [Name in keyof InboxFilters as `set${Capitalize<Name>}`]: SharedSetter<InboxFilters[Name]> }

interface FilterInput {
  selectedDate: Date
  storedInboxFilters: InboxFilters & Setters
}

function filtersFor(projectId: string, reach: ChipReach): Partial<InboxFilters> {
  if (reach === 'timelines') return {}
  const inboxProjectFilter = [projectId]
  if (reach === 'inboxProjects') return { inboxProjectFilter }
  return {
    inboxProjectFilter,
    inboxPriorityFilter: 0,
    hideCompletedInbox: false,
    hideProjectTasksInbox: false,
    hideStandaloneTasksInbox: true,
  }
}

/** Always the same: clearing what is clear, at each change of date, must not draw `App` again. */
const noOverlay: Partial<InboxFilters> = {}

type Overlay = SharedSetter<Partial<InboxFilters>>

/** Setters of the user's own filters: what the user changes no longer lies under a chip's. */
function settersBeside(overlay: Overlay, input: Setters): Setters {
  function beside<Name extends keyof InboxFilters>(name: Name, set: SharedSetter<InboxFilters[Name]>): typeof set {
    const now = () => overlay.now()[name] ?? set.now()
    const change = (next: InboxFilters[Name] | ((shown: InboxFilters[Name]) => InboxFilters[Name])) => {
      set(typeof next === 'function' ? next(now()) : next)
      overlay(filters => ({ ...filters, [name]: undefined }))
    }
    return Object.assign(change, { now })
  }
  return {
    setInboxPriorityFilter: beside('inboxPriorityFilter', input.setInboxPriorityFilter),
    setHideCompletedInbox: beside('hideCompletedInbox', input.setHideCompletedInbox),
    setHideProjectTasksInbox: beside('hideProjectTasksInbox', input.setHideProjectTasksInbox),
    setHideStandaloneTasksInbox: beside('hideStandaloneTasksInbox', input.setHideStandaloneTasksInbox),
    setInboxProjectFilter: beside('inboxProjectFilter', input.setInboxProjectFilter),
  }
}

/** The project filter, and the inbox filters with their setters as every screen has to see them. */
export function useProjectFilter({ selectedDate, storedInboxFilters: stored }: FilterInput) {
  const [projectFilter, setProjectFilter] = useSharedState<string | null>(null)
  const [overlay, setOverlay] = useSharedState(noOverlay)
  const [setters] = useState(() => settersBeside(setOverlay, stored))

  const [chips] = useState(() => new Set<object>())
  const commands = useCommands({
    toggleProjectFilter(projectId: string, reach: ChipReach) {
      const isOn = setProjectFilter.now() === projectId
      setProjectFilter(isOn ? null : projectId)
      setOverlay(isOn ? noOverlay : filtersFor(projectId, reach))
    },
    clearProjectFilter() {
      setProjectFilter(null)
      setOverlay(noOverlay)
    },
    /** For each chip that can switch the filter off, until it goes: the filter ends with the last one. */
    holdProjectFilter() {
      const chip = {}
      chips.add(chip)
      return () => {
        chips.delete(chip)
        // Others may come in its place.
        queueMicrotask(() => {
          if (chips.size === 0) commands.clearProjectFilter()
        })
      }
    },
  })

  // "Today" makes a new moment of the same date, which changes nothing here.
  const date = toDateKey(selectedDate)
  const { clearProjectFilter } = commands
  useLayoutEffect(clearProjectFilter, [date, clearProjectFilter])

  return {
    projectFilter,
    ...commands,
    ...setters,
    inboxPriorityFilter: overlay.inboxPriorityFilter ?? stored.inboxPriorityFilter,
    hideCompletedInbox: overlay.hideCompletedInbox ?? stored.hideCompletedInbox,
    hideProjectTasksInbox: overlay.hideProjectTasksInbox ?? stored.hideProjectTasksInbox,
    hideStandaloneTasksInbox: overlay.hideStandaloneTasksInbox ?? stored.hideStandaloneTasksInbox,
    inboxProjectFilter: overlay.inboxProjectFilter ?? stored.inboxProjectFilter,
  }
}
