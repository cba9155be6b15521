/*
 * Chooses between two layouts of the schedule by the width of its own element, not of the window.
 * Where there is room, the day list stands beside a rail of filters, and both share one schedule
 * object, so a press in the rail changes the list. In a narrower place the compact list takes
 * over, which makes a schedule object of its own. The filter controls are the same ones the sheet
 * uses.
 */
import { X } from 'lucide-react'
import { memo } from 'react'
import { useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { useElementSize } from '../../ui/useElementSize'
import { useTranslation } from '../../ui/useTranslation'
import { useHeaderMeasures } from '../header/useHeaderMeasures'
import { CompactScheduleList } from './CompactScheduleList'
import {
  ColorChoices,
  offeredColors,
  ProjectChoices,
  RecurringChoices,
  TagChoices,
  useProjectGroups,
} from './FilterChoices'
import { ScheduleDays } from './ScheduleDays'
import { SchedulePresetsBar } from './SchedulePresetsBar'
import { ScheduleRailSection } from './ScheduleRailSection'
import { noFilters } from './scheduleFilters'
import { type Schedule, useScheduleList } from './useScheduleList'

/** In pixels. With less, the filters would leave no room for a row. */
const widthForRail = 680

/** The schedule on the desktop: its filters stand beside it, in a narrow window behind a button. */
export function ScheduleListView() {
  // Measured on the outer element, which stays in place when the layout changes, so the measuring
  // goes on across the switch.
  const [view, { width }] = useElementSize<HTMLDivElement>()
  // A width of 0 counts as not yet measured and gives the rail layout, so a wide window doesn't
  // start with the compact one. At 679 the compact list is shown, at 680 the rail.
  return (
    <div ref={view}>
      {width > 0 && width < widthForRail ? (
        <div className="p-4">
          <CompactScheduleList />
        </div>
      ) : (
        <ScheduleWithRail />
      )}
    </div>
  )
}

/**
 * Without props, the memo holds each time the parent renders for a new width. While a window is
 * being resized, the list is therefore not drawn again for every pixel.
 */
const ScheduleWithRail = memo(function ScheduleWithRail() {
  // Called once here and passed to both parts. A second call in the rail would not be sure to
  // share its state with the list.
  const schedule = useScheduleList()
  useHeaderMeasures()
  return (
    // Isolated, it is not painted again when the inbox beside it scrolls.
    <div data-sched-view="rolling" className="isolate flex items-start gap-6 p-6">
      {/* Each day is a layer: a row that lights up under the pointer has only its day drawn again. */}
      <div className="painted-whole mx-auto grid w-full max-w-2xl grid-cols-1 gap-6 each:will-change-[opacity]">
        <ScheduleDays schedule={schedule} isWide />
      </div>
      <FilterRail schedule={schedule} />
    </div>
  )
})

function FilterRail({ schedule }: { schedule: Schedule }) {
  const { t } = useTranslation()
  // Needed besides the groups, which are empty both when projects are off and when there are none.
  // Off hides the section, while none leaves it with a line of text.
  const { goalsProjectsEnabled } = useFeatureContext()
  const hasProjects = useProjectGroups(schedule).length > 0
  const { filters, filtersActive, filterPresets, showEmptyDays, hideCompleted, hidePastEvents } = schedule
  // Stands in for the choices where a section has none. Unlike the sheet, the rail keeps the
  // sections for colors and tags when they are empty.
  const none = (text: string) => <p className="text-sm text-soft">{text}</p>
  // Each section has its own storageKey, and two sections must not share one. The counts are the
  // lengths of the chosen lists; for recurring tasks Number turns the flag into 0 or 1. The header
  // with its clear button stands outside the sections, so filters can be cleared whichever of them
  // are open.
  return (
    <aside
      aria-label={t('sched.filters')}
      // It ends above the round buttons.
      // A pixel higher, it is stuck from the start: at the moment of sticking the browser goes through the whole page.
      className="sticky top-[calc(var(--header-height)+1.5rem)] -mt-px max-h-[calc(var(--free-height)-11rem)] w-64 shrink-0 overflow-y-auto rounded-lg border bg-surface px-4 py-2"
    >
      <div className="flex min-h-touch items-center justify-between">
        <h2 className="font-semibold">{t('sched.filters')}</h2>
        {filtersActive && (
          <Button look="text" className="-mr-3" onClick={() => schedule.setFilters(noFilters)}>
            <X size={16} />
            {t('common.clear')}
          </Button>
        )}
      </div>
      {(filterPresets.length > 0 || filtersActive) && (
        <ScheduleRailSection title={t('sched.presets')} storageKey="presets">
          <SchedulePresetsBar schedule={schedule} />
        </ScheduleRailSection>
      )}
      <ScheduleRailSection title={t('sched.colors')} storageKey="colors" count={filters.colors.length}>
        {offeredColors(schedule).length ? <ColorChoices schedule={schedule} /> : none(t('sched.noColorsInView'))}
      </ScheduleRailSection>
      <ScheduleRailSection title={t('sched.tags')} storageKey="tags" count={filters.tags.length}>
        {schedule.availableTags.length ? <TagChoices schedule={schedule} /> : none(t('sched.noTagsInView'))}
      </ScheduleRailSection>
      {goalsProjectsEnabled && (
        <ScheduleRailSection title={t('sched.projects')} storageKey="projects" count={filters.projectIds.length}>
          {hasProjects ? <ProjectChoices schedule={schedule} /> : none(t('sched.noActiveProjects'))}
        </ScheduleRailSection>
      )}
      <ScheduleRailSection
        title={t('sched.recurring')}
        storageKey="recurring"
        count={Number(schedule.nextInstanceOnly)}
      >
        <RecurringChoices schedule={schedule} />
      </ScheduleRailSection>
      <div className="grid border-t pt-2">
        <SwitchButton onPress={schedule.toggleEmptyDays}>
          {t(showEmptyDays ? 'sched.hideEmptyDays' : 'sched.showEmptyDays')}
        </SwitchButton>
        <SwitchButton onPress={schedule.toggleHideCompleted}>
          {t(hideCompleted ? 'sched.showCompleted' : 'sched.hideCompleted')}
        </SwitchButton>
        <SwitchButton onPress={schedule.toggleHidePastEvents}>
          {t(hidePastEvents ? 'sched.showPastEvents' : 'sched.hidePastEvents')}
        </SwitchButton>
      </div>
    </aside>
  )
}

/**
 * Its text names what a press will do, not what holds now: while completed tasks are hidden it
 * offers to show them. The text and the flag therefore have to be read the opposite way from the
 * pairs of choices in the sheet.
 */
const SwitchButton = ({ onPress, children }: { onPress(): void; children: string }) => (
  <Button look="text" className="-mx-3 justify-start! px-3! text-sm" onClick={onPress}>
    {children}
  </Button>
)
