/*
 * Supplies the controls for choosing colors, tags, projects and the on-or-off settings of the
 * schedule. They hold no state: each reads what is chosen from the schedule passed in and reports
 * a press back to it. The filter sheet and the filter rail therefore show the same choices, and
 * both use the helpers here to find out whether a section has anything to offer.
 */
import { useFeatureContext } from '../../core'
import type { Project } from '../../goals'
import { taskColorPalette } from '../../lib/taskColors'
import { groupProjectsByGoal } from '../../tasks'
import { Choice, Choices } from '../../ui/ChoiceBar'
import { useTranslation } from '../../ui/useTranslation'
import { type ScheduleFilters, toggleFilterValue } from './scheduleFilters'
import type { Schedule } from './useScheduleList'

// What can be chosen in the filter sheet and in the filter rail.

function toggleIn({ setFilters }: Schedule, list: keyof ScheduleFilters, value: string) {
  // Passes a function instead of a new value, so the toggle starts from the latest filters and not
  // from those of the last render.
  setFilters(filters => toggleFilterValue(filters, list, value))
}

/**
 * Walks the palette and not the available colors, so the swatches keep the palette's order
 * whatever tasks are in view.
 */
export const offeredColors = ({ availableColors }: Schedule) =>
  taskColorPalette.filter(color => availableColors.has(color.class))

export function ColorChoices({ schedule }: { schedule: Schedule }) {
  const { t } = useTranslation()
  return (
    <Choices>
      {offeredColors(schedule).map(color => {
        // Colors are stored by their class, which is also what paints the swatch. The translated
        // name serves only as its label.
        const isChosen = schedule.filters.colors.includes(color.class)
        return (
          <button
            key={color.class}
            type="button"
            title={t(color.name)}
            aria-label={t(color.name)}
            aria-pressed={isChosen}
            onClick={() => toggleIn(schedule, 'colors', color.class)}
            className={`forced-color-adjust-none relative size-7 rounded-full transition-transform after:absolute after:-inset-1 pointer-coarse:m-1.5 ${color.class} ${isChosen ? 'scale-110 ring-2 ring-accent ring-offset-2 ring-offset-surface' : ''}`}
          />
        )
      })}
    </Choices>
  )
}

export function TagChoices({ schedule }: { schedule: Schedule }) {
  return (
    <Choices>
      {schedule.availableTags.map(tag => (
        <Choice
          look="filters"
          key={tag}
          isChosen={schedule.filters.tags.includes(tag)}
          onPress={() => toggleIn(schedule, 'tags', tag)}
        >
          #{tag}
        </Choice>
      ))}
    </Choices>
  )
}

/** The projects under their goals; none while projects are off. */
export function useProjectGroups({ filters }: Schedule) {
  const { goalsProjectsEnabled, projects, goals, isVisibleForUser } = useFeatureContext()
  // A project that is already chosen stays on offer even when it is no longer visible for the
  // user. Otherwise its filter would still hold with no button to take it off.
  const isOffered = (project: Project) => isVisibleForUser(project) || filters.projectIds.includes(project.id)
  // The empty list while projects are off lets callers hide the section by its length alone.
  return goalsProjectsEnabled ? groupProjectsByGoal(projects.filter(isOffered), goals.filter(isVisibleForUser)) : []
}

export function ProjectChoices({ schedule }: { schedule: Schedule }) {
  const { t } = useTranslation()
  const groups = useProjectGroups(schedule)
  // Shared by real projects and the entry for tasks without one. That entry puts the word none
  // into projectIds, next to the real ids, and is toggled like them.
  const choice = (id: string, title: string) => (
    <Choice
      look="filters"
      key={id}
      isChosen={schedule.filters.projectIds.includes(id)}
      onPress={() => toggleIn(schedule, 'projectIds', id)}
    >
      {title}
    </Choice>
  )
  return (
    <div className="grid grid-cols-1 gap-2">
      {groups.map(group => (
        <div key={group.label} className="grid grid-cols-1 gap-1">
          <p className="text-sm text-soft">{group.isStandalone ? t('sched.standalone') : group.label}</p>
          <Choices>{group.projects.map(project => choice(project.id, project.title))}</Choices>
        </div>
      ))}
      <Choices>{choice('none', t('sched.noProject'))}</Choices>
    </div>
  )
}

interface SwitchChoicesProps {
  isOn: boolean
  /**
   * Only flips the setting and takes no target value, so whoever calls it has to check first
   * whether a flip is wanted.
   */
  toggle(): void
  offLabel: string
  onLabel: string
}

/** Two choices, of which one always holds. */
export function SwitchChoices({ isOn, toggle, offLabel, onLabel }: SwitchChoicesProps) {
  // A press on the choice that already holds must do nothing. With isOn true, pressing the second
  // choice stops at !isOn, while pressing the first one calls toggle.
  return (
    <Choices>
      <Choice look="filters" isChosen={!isOn} onPress={() => isOn && toggle()}>
        {offLabel}
      </Choice>
      <Choice look="filters" isChosen={isOn} onPress={() => !isOn && toggle()}>
        {onLabel}
      </Choice>
    </Choices>
  )
}

/**
 * Off means that all instances of a recurring task are listed, on that only the next one is.
 */
export function RecurringChoices({ schedule }: { schedule: Schedule }) {
  const { t } = useTranslation()
  return (
    <SwitchChoices
      isOn={schedule.nextInstanceOnly}
      toggle={schedule.toggleNextInstanceOnly}
      offLabel={t('sched.allInstances')}
      onLabel={t('sched.nextOnly')}
    />
  )
}
