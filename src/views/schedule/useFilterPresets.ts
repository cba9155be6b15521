import { type Dispatch, type SetStateAction, useState } from 'react'
import { i18n, useAppContext } from '../../core'
import { readText } from '../../platform/localStore'
import { storePreference } from '../preferences'
import {
  isFilterActive,
  noFilters,
  parsePresets,
  type ScheduleFilterPreset,
  type ScheduleFilters,
  sameScheduleFilter,
} from './scheduleFilters'

const presetsKey = 'dar-adarave-sched-filter-presets'
const storedPresets = () => parsePresets(readText(presetsKey))

/** The sets of filters that the user has given a name. */
export function useFilterPresets(filters: ScheduleFilters, setFilters: Dispatch<SetStateAction<ScheduleFilters>>) {
  const { setUndoToast } = useAppContext()
  const [filterPresets, setPresets] = useState(storedPresets)

  /** Builds on what another list or window has stored meanwhile. False when the store has refused. */
  function change(changed: (presets: ScheduleFilterPreset[]) => ScheduleFilterPreset[]): boolean {
    const presets = changed(storedPresets())
    if (!storePreference(presetsKey, JSON.stringify(presets))) {
      setUndoToast({ message: i18n.t('app.storageFull'), actionable: false })
      return false
    }
    setPresets(presets)
    return true
  }

  return {
    filterPresets,
    saveFilterPreset(text: string): boolean {
      const name = text.trim()
      if (!name || !isFilterActive(filters)) return false
      return change(presets => [...presets, { id: crypto.randomUUID(), name, filters }])
    },
    deleteFilterPreset: (id: string) => change(presets => presets.filter(preset => preset.id !== id)),
    /** A second time switches the preset off. */
    applyFilterPreset: (preset: ScheduleFilterPreset) =>
      setFilters(current => (sameScheduleFilter(preset.filters, current) ? noFilters : preset.filters)),
  }
}
