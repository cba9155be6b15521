/*
 * Puts the schedule's filters into a bottom sheet, one section for each kind. Sections for colors,
 * tags and projects appear only when there is something to choose, while the switches for
 * recurring, completed and past items are there every time. Choices go straight to the schedule,
 * so there is nothing to confirm and closing the sheet discards nothing.
 */
import type { ReactNode } from 'react'
import { BottomSheet } from '../../ui/BottomSheet'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import {
  ColorChoices,
  offeredColors,
  ProjectChoices,
  RecurringChoices,
  SwitchChoices,
  TagChoices,
  useProjectGroups,
} from './FilterChoices'
import { SchedulePresetsBar } from './SchedulePresetsBar'
import { noFilters } from './scheduleFilters'
import type { Schedule } from './useScheduleList'

interface ScheduleFilterSheetProps {
  schedule: Schedule
  onClose(): void
}

export function ScheduleFilterSheet({ schedule, onClose }: ScheduleFilterSheetProps) {
  const { t } = useTranslation()
  const hasColors = offeredColors(schedule).length > 0
  const hasTags = schedule.availableTags.length > 0
  // A hook, so it has to run at every render and can't move into the condition below. Without any
  // group the whole section goes, including the choice for tasks without a project.
  const hasProjects = useProjectGroups(schedule).length > 0
  // Puts the empty filters in place of the chosen ones. The three switches further down don't go
  // through setFilters but have toggles of their own.
  const clearAll = (
    <Button look="text" onClick={() => schedule.setFilters(noFilters)}>
      {t('sched.clearAll')}
    </Button>
  )
  // Presets are shown as soon as filters are active, even if none is stored yet. The note that
  // there is nothing to filter speaks of colors, tags and projects only, so the switches can stand
  // above it.
  return (
    <BottomSheet
      isCard
      historyKey="scheduleFilters"
      title={t('sched.filterTasks')}
      closeLabel={t('sched.closeFilters')}
      action={schedule.filtersActive && clearAll}
      onClose={onClose}
    >
      <div className="grid gap-4">
        {(schedule.filterPresets.length > 0 || schedule.filtersActive) && (
          <Section title={t('sched.presets')}>
            <SchedulePresetsBar schedule={schedule} />
          </Section>
        )}
        {hasColors && (
          <Section title={t('sched.colors')}>
            <ColorChoices schedule={schedule} />
          </Section>
        )}
        {hasTags && (
          <Section title={t('sched.tags')}>
            <TagChoices schedule={schedule} />
          </Section>
        )}
        {hasProjects && (
          <Section title={t('sched.projects')}>
            <ProjectChoices schedule={schedule} />
          </Section>
        )}
        <Section title={t('sched.recurringTasks')}>
          <RecurringChoices schedule={schedule} />
        </Section>
        <Section title={t('sched.completedTasks')}>
          <SwitchChoices
            isOn={schedule.hideCompleted}
            toggle={schedule.toggleHideCompleted}
            offLabel={t('sched.show')}
            onLabel={t('sched.hide')}
          />
        </Section>
        <Section title={t('sched.pastEvents')}>
          <SwitchChoices
            isOn={schedule.hidePastEvents}
            toggle={schedule.toggleHidePastEvents}
            offLabel={t('sched.show')}
            onLabel={t('sched.hide')}
          />
        </Section>
        {!hasColors && !hasTags && !hasProjects && <p className="text-soft">{t('sched.nothingToFilter')}</p>}
        <p className="text-sm text-soft">{t('sched.filterHint')}</p>
      </div>
    </BottomSheet>
  )
}

/**
 * Defined after its use, which works because the sheet is rendered only once the module has been
 * evaluated.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-1.5">
    <h3 className="text-sm font-semibold text-soft">{title}</h3>
    {children}
  </section>
)
