/*
 * Shows the saved filter sets as pills, each with one part that applies it and one that deletes
 * it, followed by a form for naming the present filters. The form appears when filters are active
 * and equal to no preset. Filters and presets live in the schedule that is passed in: a press
 * calls one of its functions, and the changed state comes back through the same prop and decides
 * which pill is marked. The name being typed is the one piece of state held here.
 */
import { Check, Plus, X } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { Button } from '../../ui/Button'
import { useEscape } from '../../ui/escapeStack'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { sameScheduleFilter } from './scheduleFilters'
import type { Schedule } from './useScheduleList'

/** Saved filters, each a press away, and the way to save the present ones. */
export function SchedulePresetsBar({ schedule }: { schedule: Schedule }) {
  const { t } = useTranslation()
  const { filters, filterPresets, filtersActive, applyFilterPreset, deleteFilterPreset, saveFilterPreset } = schedule
  // Found by content, not remembered from the last press: changing a filter by hand unmarks the
  // pill, and choosing the same values again marks it, in whatever order. If two presets hold
  // equal filters, the first is marked.
  const current = filterPresets.find(preset => sameScheduleFilter(preset.filters, filters))

  return (
    <div className="flex flex-wrap items-center gap-2">
      {filterPresets.map(preset => {
        const isCurrent = preset === current
        const { name } = preset
        return (
          <span
            key={preset.id}
            className={`inline-flex rounded-full border text-sm ${isCurrent ? 'border-accent bg-accent text-on-accent' : 'border-edge'}`}
          >
            <button
              type="button"
              title={t(isCurrent ? 'sched.clearPreset' : 'sched.applyPreset', { name })}
              aria-pressed={isCurrent}
              onClick={() => applyFilterPreset(preset)}
              className="min-h-8 max-w-35 truncate rounded-l-full pr-1 pl-3 pointer-coarse:min-h-touch"
            >
              {name}
            </button>
            <button
              type="button"
              title={t('sched.deletePreset', { name })}
              aria-label={t('sched.deletePreset', { name })}
              onClick={() => deleteFilterPreset(preset.id)}
              className="min-w-8 rounded-r-full pointer-coarse:min-w-touch"
            >
              <X size={14} className="mx-auto" />
            </button>
          </span>
        )
      })}
      {filtersActive && !current && <PresetForm save={saveFilterPreset} />}
    </div>
  )
}

function PresetForm({ save }: { save(name: string): boolean }) {
  const { t } = useTranslation()
  // The name is also the open state: null shows the button, and a string, the empty one included,
  // shows the form. A test for truthiness would close the form as soon as the field was emptied.
  const [name, setName] = useState<string | null>(null)
  useEscape(name !== null, () => setName(null))
  if (name === null) {
    return (
      <Button look="text" className="text-sm" onClick={() => setName('')}>
        <Plus size={14} />
        {t('sched.saveCurrentFilters')}
      </Button>
    )
  }
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // False means that nothing was stored, so the form stays open with the typed name for another
    // attempt.
    if (save(name)) setName(null)
  }
  return (
    <form onSubmit={submit} className="flex rounded-md border border-edge focus-within:border-accent">
      <input
        // biome-ignore lint/a11y/noAutofocus: the press that opened the form asked for it
        autoFocus
        aria-label={t('sched.presetNamePlaceholder')}
        placeholder={t('sched.presetNamePlaceholder')}
        value={name}
        onChange={event => setName(event.target.value)}
        className="w-full min-w-0 rounded-md bg-transparent px-3 outline-none"
      />
      <IconButton type="submit" label={t('sched.savePreset')} disabled={!name.trim()}>
        <Check size={18} />
      </IconButton>
    </form>
  )
}
