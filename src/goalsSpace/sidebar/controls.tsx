import { Search, Settings2, X } from 'lucide-react'
import { type Ref, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import { spaceCardSizes } from '../../goals'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { IconButton } from '../../ui/IconButton'
import { KeyCap } from '../../ui/KeyCap'
import type { ProjectsFilter } from '../spaceLists'

// What the space is filtered and switched by, at the desk and on the phone.

const selectLook = 'min-h-touch min-w-0 grow rounded-md border border-edge bg-surface px-3'

export function AreaFilterSelect({ onManageAreas }: { onManageAreas(): void }) {
  const { t } = useTranslation()
  const { areas, goalsAreaFilter, setGoalsAreaFilter } = useFeatureContext()
  return (
    <div className="flex min-w-0 grow items-center gap-1">
      <select
        aria-label={t('goals.area')}
        value={goalsAreaFilter || 'all'}
        onChange={event => setGoalsAreaFilter(event.target.value)}
        className={selectLook}
      >
        <option value="all">{t('goals.allAreas')}</option>
        {areas
          .toSorted((a, b) => (a.order ?? 0) - (b.order ?? 0))
          .map(area => (
            <option key={area.id} value={area.id}>
              {area.name || t('goals.untitledArea')}
            </option>
          ))}
        <option value="uncategorized">{t('goals.noDefinedArea')}</option>
      </select>
      <IconButton label={t('goals.manageAreas')} onClick={onManageAreas}>
        <Settings2 size={18} />
      </IconButton>
    </div>
  )
}

export function GoalsViewToggle() {
  const { t } = useTranslation()
  const { goalsViewMode, setGoalsViewMode } = useFeatureContext()
  return (
    <ChoiceBar
      look="segments"
      label={t('goals.list')}
      choices={[
        { value: 'list', label: t('goals.list') },
        { value: 'timeline', label: t('goals.roadmap') },
      ]}
      value={goalsViewMode}
      onChange={setGoalsViewMode}
    />
  )
}

interface ProjectsStatusToggleProps {
  value: ProjectsFilter
  onChange(value: ProjectsFilter): void
  openCount: number
  completedCount: number
}

export function ProjectsStatusToggle({ value, onChange, openCount, completedCount }: ProjectsStatusToggleProps) {
  const { t } = useTranslation()
  const counted = (label: string, count: number) => (
    <>
      {label} <span className="text-sm text-soft">{count}</span>
    </>
  )
  return (
    <ChoiceBar
      look="segments"
      label={t('goals.projects')}
      choices={[
        { value: 'open', label: counted(t('goals.openProjects'), openCount) },
        { value: 'completed', label: counted(t('common.completed'), completedCount) },
      ]}
      value={value}
      onChange={onChange}
    />
  )
}

interface ProjectFilterInputProps {
  value: string
  onChange(value: string): void
  inputRef?: Ref<HTMLInputElement>
  /** Where there is a keyboard. */
  keyHint?: boolean
}

export function ProjectFilterInput({ value, onChange, inputRef, keyHint }: ProjectFilterInputProps) {
  const { t } = useTranslation()
  const frame = useRef<HTMLDivElement>(null)
  return (
    <div ref={frame} className="flex min-w-0 grow items-center rounded-md border border-edge bg-surface pl-3">
      <Search size={16} className="shrink-0 text-soft" />
      <input
        ref={inputRef}
        enterKeyHint="search"
        autoComplete="off"
        spellCheck={false}
        aria-label={t('goals.filterProjects')}
        placeholder={t('goals.filterProjects')}
        value={value}
        onChange={event => onChange(event.target.value)}
        className="min-h-touch w-full min-w-0 bg-transparent px-2 outline-none"
      />
      {value ? (
        <IconButton
          label={t('common.clear')}
          onClick={() => {
            onChange('')
            frame.current?.querySelector('input')?.focus()
          }}
        >
          <X size={16} />
        </IconButton>
      ) : (
        keyHint && (
          <span className="mr-3">
            <KeyCap>/</KeyCap>
          </span>
        )
      )}
    </div>
  )
}

export function CardSizeSelect() {
  const { t } = useTranslation()
  const { spaceCardSize, setSpaceCardSize } = useAppContext()
  return (
    <select
      aria-label={t('cardSize.label')}
      title={t('cardSize.label')}
      value={spaceCardSize}
      onChange={event => setSpaceCardSize(event.target.value)}
      className="min-h-touch rounded-md border border-edge bg-surface px-3"
    >
      {spaceCardSizes.map(({ id, labelKey }) => (
        <option key={id} value={id}>
          {t(labelKey)}
        </option>
      ))}
    </select>
  )
}
