/*
 * Draws the bar with the two tabs, their counts and, if controls are passed, a button that folds
 * the filters away. It holds no state: the parent says which tab is chosen and whether the filters
 * are folded, and hears of presses through onTabChange and toggle. Arrow keys and the like are
 * left to onTabKeys on the tablist.
 */
import { SlidersHorizontal } from 'lucide-react'
import { onTabKeys } from '../../ui/tabKeys'
import { useTranslation } from '../../ui/useTranslation'

export type SpaceTab = 'goals' | 'projects'

interface GoalsTabsProps {
  tab: SpaceTab
  onTabChange(tab: SpaceTab): void
  goalCount: number
  openCount: number
  /** On phones the controls beneath can be put away. */
  controls?: { areCollapsed: boolean; areActive: boolean; toggle(): void }
}

export function GoalsTabs({ tab, onTabChange, goalCount, openCount, controls }: GoalsTabsProps) {
  const { t } = useTranslation()
  // "as const" keeps each value a literal type. As a plain string it would not fit onTabChange,
  // which takes a SpaceTab.
  const tabs = [
    { value: 'goals' as const, label: t('goals.goals'), count: goalCount },
    { value: 'projects' as const, label: t('goals.projects'), count: openCount },
  ]
  // Names what a press will do, not the present state. Undefined without controls.
  const hint = controls && t(controls.areCollapsed ? 'goals.showFilters' : 'goals.hideFilters')
  // Folded filters that still narrow the list would go unnoticed, so a dot marks them, and the
  // label says it for screen readers.
  const isMarked = controls?.areCollapsed && controls.areActive
  return (
    <div className="flex shrink-0 border-b bg-surface">
      <div role="tablist" aria-label={t('goals.dashboardTitle')} onKeyDown={onTabKeys} className="flex grow">
        {tabs.map(({ value, label, count }) => (
          <button
            key={value}
            type="button"
            role="tab"
            aria-selected={value === tab}
            onClick={() => onTabChange(value)}
            className="flex min-h-13 grow items-center justify-center gap-2 border-b-2 border-transparent text-soft -outline-offset-2 hover:text-ink aria-selected:border-accent aria-selected:font-medium aria-selected:text-accent"
          >
            {label}
            <span className="rounded-full bg-well px-2 text-xs/5 text-soft">{count}</span>
          </button>
        ))}
      </div>
      {controls && (
        <button
          type="button"
          title={hint}
          aria-label={isMarked ? `${hint} · ${t('goals.filtersActive')}` : hint}
          aria-expanded={!controls.areCollapsed}
          onClick={controls.toggle}
          className="relative grid size-13 place-items-center border-l text-soft aria-expanded:text-accent"
        >
          <SlidersHorizontal size={18} />
          {isMarked && <span className="absolute top-3 right-3 size-2 rounded-full bg-accent" />}
        </button>
      )}
    </div>
  )
}
