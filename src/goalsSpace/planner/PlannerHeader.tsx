/*
 * Draws the planner's title bar with its close button and a row of toggles for what is shown. The
 * two hide switches are written to the project itself through updateProject, so they belong to
 * that project and not to the open sheet. The session and notes toggles only report presses to the
 * parent, which holds their state.
 */
import { CalendarDays, ChevronLeft, CircleCheck, type LucideIcon, NotebookPen, X, Zap } from 'lucide-react'
import type { ReactNode } from 'react'
import { useFeatureContext } from '../../core'
import type { Goal, Project } from '../../goals'
import { sessionConfigOf } from '../../routines'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'

interface PlannerHeaderProps {
  titleId: string
  project: Project
  goal: Goal | undefined
  /**
   * Colours the top border in full and tints the background with 9 percent of it over 91 percent
   * of the surface colour.
   */
  hex: string
  /**
   * Shown as a badge only while the planned tasks are hidden, to tell how many are out of sight;
   * zero shows no badge.
   */
  scheduledCount: number
  /**
   * Without a completed task the toggle for them is left out altogether.
   */
  hasCompleted: boolean
  isSessionOpen: boolean
  onSessionToggle(): void
  /** Absent where there is no room beside the tasks. */
  notes?: { areShown: boolean; toggle(): void }
  onClose(): void
}

/** The name of the project, and what of it is shown. */
export function PlannerHeader(props: PlannerHeaderProps) {
  const { titleId, project, goal, hex, scheduledCount, hasCompleted, isSessionOpen, onSessionToggle, notes } = props
  const { t } = useTranslation()
  const { updateProject } = useFeatureContext()
  // Both may be unset on a project. Unset counts as not hidden, so the toggle is pressed and the
  // first press writes true.
  const { duzaruzScheduledHidden: hidesScheduled, duzaruzCompletedHidden: hidesCompleted } = project
  // Whether sessions are enabled for the project, which is separate from whether their panel is
  // open. Enabled with the panel closed gives a filled gold icon and a badge on a toggle that is
  // not pressed.
  const isOn = sessionConfigOf(project)?.enabled === true
  return (
    <div
      className="flex shrink-0 flex-wrap items-center gap-x-2 border-t-6 border-b px-2 py-2 pl-4"
      style={{ borderTopColor: hex, backgroundColor: `color-mix(in srgb, ${hex} 9%, var(--color-surface))` }}
    >
      <div className="min-w-40 grow basis-0">
        <h2 id={titleId} title={project.title} className="truncate text-lg/7 font-semibold">
          {project.title}
        </h2>
        <p className="truncate text-sm text-soft">{`${goal?.title ?? t('duzaruz.standaloneProject')} · Duzaruz`}</p>
      </div>
      <IconButton label={t('duzaruz.close')} className="self-start lg:order-last" onClick={props.onClose}>
        <X size={20} />
      </IconButton>
      <div className="flex max-lg:-ml-2 max-lg:w-full">
        <Toggle
          Icon={CalendarDays}
          name={t('duzaruz.scheduled')}
          hint={t(hidesScheduled ? 'duzaruz.showScheduled' : 'duzaruz.hideScheduled')}
          isOn={!hidesScheduled}
          onPress={() => updateProject(project.id, { duzaruzScheduledHidden: !hidesScheduled })}
        >
          {Boolean(hidesScheduled) && scheduledCount > 0 && <Badge>{scheduledCount}</Badge>}
        </Toggle>
        {hasCompleted && (
          <Toggle
            Icon={CircleCheck}
            name={t('common.completed')}
            hint={t(hidesCompleted ? 'duzaruz.showCompleted' : 'duzaruz.hideCompleted')}
            isOn={!hidesCompleted}
            onPress={() => updateProject(project.id, { duzaruzCompletedHidden: !hidesCompleted })}
          />
        )}
        <Toggle
          Icon={Zap}
          iconLook={isOn ? 'fill-current text-gold' : ''}
          name="hyperZELVO"
          nameLook="max-[399px]:sr-only"
          hint={t(isSessionOpen ? 'duzaruz.hideHyperzelvo' : 'duzaruz.showHyperzelvo')}
          isOn={isSessionOpen}
          onPress={onSessionToggle}
        >
          {isOn && <Badge>{t('duzaruz.sessionOn')}</Badge>}
        </Toggle>
        {notes && (
          <Toggle
            Icon={NotebookPen}
            name={t('task.notes')}
            hint={t(notes.areShown ? 'duzaruz.hideNotesSidebar' : 'duzaruz.showNotesSidebar')}
            isOn={notes.areShown}
            onPress={notes.toggle}
          />
        )}
      </div>
    </div>
  )
}

/**
 * Small pill for a count or a short state inside a toggle.
 */
const Badge = ({ children }: { children: ReactNode }) => (
  <span className="rounded-full bg-well px-1.5 text-xs/5 font-medium text-ink">{children}</span>
)

interface ToggleProps {
  /**
   * Capitalised because JSX would take a lower-case name for an HTML tag.
   */
  Icon: LucideIcon
  iconLook?: string
  name: string
  /**
   * Lets a caller hide the name from sight on narrow screens while it stays readable to a screen
   * reader.
   */
  nameLook?: string
  /**
   * Says what the next press will do, while the name stays the same in both states.
   */
  hint: string
  isOn: boolean
  onPress(): void
  children?: ReactNode
}

/**
 * The state is carried by aria-pressed, and the accent colour hangs on that attribute too, so what
 * is seen and what is announced cannot drift apart.
 */
const Toggle = ({ Icon, iconLook = '', name, nameLook, hint, isOn, onPress, children }: ToggleProps) => (
  <button
    type="button"
    title={hint}
    aria-pressed={isOn}
    onClick={onPress}
    className="flex min-h-touch min-w-touch items-center justify-center gap-1.5 rounded-md px-2 text-sm text-soft hover:bg-well aria-pressed:text-accent"
  >
    <Icon size={17} className={iconLook} />
    <span className={nameLook}>{name}</span>
    {children}
  </button>
)

/**
 * The way back from the session editor where it takes the place of the task lists.
 */
export function BackToTasks({ onPress }: { onPress(): void }) {
  const { t } = useTranslation()
  return (
    <button
      type="button"
      onClick={onPress}
      className="-ml-2 mb-2 flex min-h-touch items-center gap-1 rounded-md pr-3 font-medium text-accent"
    >
      <ChevronLeft size={20} />
      {t('duzaruz.backToTasks')}
    </button>
  )
}
