/*
 * Offers the controls that filter the goals space and switch its look. The area filter, the view
 * switch and the card size read and write shared context, so wherever they are shown they agree
 * with each other. The status switch and the text filter hold no value of their own and take it
 * from the parent with an onChange. The text filter keeps only whether it has the focus, which
 * decides if Escape belongs to it.
 */
import { ChartGantt, LayoutList, Search, Settings2, X } from 'lucide-react'
import { type Ref, useRef, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { areasInOrder, spaceCardSizes } from '../../goals'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useEscape } from '../../ui/escapeStack'
import { IconButton } from '../../ui/IconButton'
import { KeyCap } from '../../ui/KeyCap'
import { SelectField } from '../../ui/SelectField'
import { useTranslation } from '../../ui/useTranslation'
import type { ProjectsFilter } from '../spaceLists'

// What the space is filtered and switched by, at the desk and on the phone.

export function AreaFilterSelect({ onManageAreas }: { onManageAreas(): void }) {
  const { t } = useTranslation()
  // The filter is a single string: an area's id, or one of the fixed words 'all' and
  // 'uncategorized'. An empty filter is shown as 'all', so the select has a matching choice.
  const { areas, goalsAreaFilter, setGoalsAreaFilter } = useFeatureContext()
  return (
    <div className="flex min-w-0 grow items-center gap-1">
      <SelectField
        label={t('goals.area')}
        hidesLabel
        className="grow"
        choices={[
          { value: 'all', label: t('goals.allAreas') },
          { value: 'uncategorized', label: t('goals.noDefinedArea') },
          ...areasInOrder(areas).map(({ id, name }) => ({ value: id, label: name || t('goals.untitledArea') })),
        ]}
        value={goalsAreaFilter || 'all'}
        onChange={event => setGoalsAreaFilter(event.target.value)}
      />
      <IconButton label={t('goals.manageAreas')} onClick={onManageAreas}>
        <Settings2 size={18} />
      </IconButton>
    </div>
  )
}

export function GoalsViewToggle() {
  const { t } = useTranslation()
  // On a phone the choices go without icons. The expression is then false, which stands for no
  // icon, and the text label remains.
  const { isMobile } = useAppContext()
  const { goalsViewMode, setGoalsViewMode } = useFeatureContext()
  return (
    <ChoiceBar
      look="segments"
      label={t('goals.list')}
      choices={[
        { value: 'list', label: t('goals.list'), icon: !isMobile && <LayoutList size={16} /> },
        { value: 'timeline', label: t('goals.roadmap'), icon: !isMobile && <ChartGantt size={16} /> },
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
  // Puts the number inside the label, in a quieter style. It is markup, not a string, so it cannot
  // serve where plain text is needed.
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
  // The input's own ref belongs to the caller and may be missing or be a function, so it cannot be
  // relied on here. The input is reached through its frame instead.
  const frame = useRef<HTMLDivElement>(null)
  const [hasFocus, setFocus] = useState(false)
  // Looked up at each call, as there is no element before mounting. Callers have to allow for
  // undefined or null.
  const field = () => frame.current?.querySelector('input')
  // Listens only while the input has the focus, so Escape elsewhere stays free for others. Escape
  // empties the query and leaves the field, and the blur then sets hasFocus to false, which ends
  // the listening.
  useEscape(hasFocus, () => {
    onChange('')
    field()?.blur()
  })
  return (
    <div
      ref={frame}
      className="flex min-w-0 grow items-center rounded-md border border-edge bg-surface pl-3 focus-within:border-accent focus-within:outline-2 focus-within:outline-accent"
    >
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
        onFocus={() => setFocus(true)}
        onBlur={() => setFocus(false)}
        className="min-h-touch w-full min-w-0 bg-transparent px-2 outline-none"
      />
      {value ? (
        <IconButton
          label={t('common.clear')}
          onClick={() => {
            // An empty value takes this very button off the page, and the focus would go with it.
            // It is moved to the input, ready for the next query.
            onChange('')
            field()?.focus()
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
  // The size lives in the app context, not here. The choices come from spaceCardSizes, so a size
  // added there appears in the select, provided its labelKey has a translation.
  const { spaceCardSize, setSpaceCardSize } = useAppContext()
  return (
    <SelectField
      label={t('cardSize.label')}
      title={t('cardSize.label')}
      hidesLabel
      choices={spaceCardSizes.map(({ id, labelKey }) => ({ value: id, label: t(labelKey) }))}
      value={spaceCardSize}
      onChange={event => setSpaceCardSize(event.target.value)}
    />
  )
}
