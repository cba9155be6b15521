/*
 * Opens the planner for the project named by duzaruzProjectId and ties its parts together: header,
 * notes, quick add, task lists and session editor. Which parts stand side by side depends on
 * isDesk; elsewhere the session editor takes the place of the lists. One selected task links the
 * lists, the arrow keys and the notes sidebar. The frame around it all holds the focus so that the
 * keys work, which is why several actions hand the focus back to it.
 */
import { useEffect, useId, useRef, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { nextGridSelection, pressedKey } from '../../editing'
import { type Project, projectColor } from '../../goals'
import { taskColorHex } from '../../lib/taskColors'
import { isTextTarget } from '../../lib/textTarget'
import { sessionConfigOf } from '../../routines'
import { indexByProject, type Task, type TaskId } from '../../tasks'
import { useEscape } from '../../ui/escapeStack'
import { Layer } from '../../ui/Layer'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { HyperZelvoSessionEditor } from '../sessions/HyperZelvoSessionEditor'
import { useProjectTasks } from '../useProjectTasks'
import { useStoredSwitch } from '../useStoredSwitch'
import { NotesSidebar } from './NotesSidebar'
import { BackToTasks, PlannerHeader } from './PlannerHeader'
import { PlannerQuickAdd } from './PlannerQuickAdd'
import { PlannerTasks } from './PlannerTasks'
import { ProjectNotes } from './ProjectNotes'
import { dayGroups, waitingTasks } from './plannerLists'

/** The working view of the project that was asked for: its notes, its tasks, its focus sessions. */
export function ProjectDuzaruzSheet() {
  const { duzaruzProjectId, projects } = useFeatureContext()
  // No id, or the id of a project that is gone, finds nothing, and no sheet is drawn.
  const project = projects.find(({ id }) => id === duzaruzProjectId)
  // The key gives each project a fresh sheet: tab, selection and open session do not carry over
  // from one to the next.
  return project && <PlannerSheet key={project.id} project={project} />
}

function PlannerSheet({ project }: { project: Project }) {
  const { isMobile, isTablet, isLandscape, showAddTask, openMobileEditTask } = useAppContext()
  const { tasks, unscheduledTasks } = useAppContext()
  const { goals, updateProject, setDuzaruzProjectId } = useFeatureContext()
  const { scheduled, inbox } = useProjectTasks(project)
  const titleId = useId()
  const frame = useRef<HTMLDivElement>(null)
  const [tab, setTab] = useState<'scheduled' | 'unscheduled'>('scheduled')
  const [isSessionOpen, setSessionOpen] = useState(false)
  const [hasSidebar, toggleSidebar] = useStoredSwitch('tl-planner-notes-sidebar')
  const [selectedId, setSelectedId] = useState<TaskId | null>(null)
  // Only a change of this number matters; each rise asks the notes for the focus once more.
  const [noteRequest, setNoteRequest] = useState(0)

  const close = () => setDuzaruzProjectId(null)
  const closeSession = () => setSessionOpen(false)
  useHistoryBackClose({ key: 'tlDuzaruzSheet', onClose: close })
  // The session has its own key and open state, so closing it leaves the planner itself open.
  useHistoryBackClose({ open: isSessionOpen, key: 'tlDuzaruzHyperzelvo', onClose: closeSession })
  useEscape(isSessionOpen, closeSession)

  // Room for a column beside the tasks: a landscape tablet has it, a portrait tablet and a phone
  // do not.
  const isDesk = !isMobile && !(isTablet && !isLandscape)
  // An object that the focus effect changes in place, to remember the last layout without causing
  // a render. It starts equal to isDesk, so the first run counts as no change and the frame takes
  // the focus.
  const [last] = useState({ isDesk })
  // The session editor uses the same side of the sheet, so the notes give way while it is open,
  // whatever the stored switch says.
  const showsNotes = isDesk && hasSidebar && !isSessionOpen
  const goal = goals.find(({ id }) => id === project.goalId)
  const hex = taskColorHex(projectColor(project, goal))
  const hidesScheduled = project.duzaruzScheduledHidden === true
  const hidesCompleted = project.duzaruzCompletedHidden === true
  const groups = dayGroups(scheduled, hidesCompleted)
  const unscheduled = waitingTasks(inbox, hidesCompleted)
  // Leaves out the completed group: days with 2 and 3 tasks and a null group of 4 give 5.
  const scheduledCount = groups.reduce((sum, { date, tasks }) => sum + (date === null ? 0 : tasks.length), 0)
  // Asks the full task lists and not the shown ones, which lose their completed tasks when these
  // are hidden. Otherwise hiding them would also remove the toggle that brings them back.
  const hasCompleted = [tasks, unscheduledTasks].some(list =>
    indexByProject(list)
      .get(project.id)
      .some(task => task.completed && !task.archived),
  )

  // The keys must walk only through rows that can be seen, so a hidden list counts as empty here.
  const scheduledRows = hidesScheduled ? [] : groups.flatMap(group => group.tasks)
  const inboxRows = [...unscheduled.open, ...unscheduled.done]
  // The id can outlive its row, for example when its list is hidden. Then this is undefined: the
  // sidebar shows its hint, Enter does nothing and the arrows start from no selection.
  const selected = [...scheduledRows, ...inboxRows].find(task => task.id === selectedId)

  // Also when the form of a task has closed: the keys go on from the same row.
  useEffect(() => {
    // Whoever writes while the window gets wide goes on there.
    const isWriting = last.isDesk !== isDesk && isTextTarget(document.activeElement)
    last.isDesk = isDesk
    if (isDesk && !showAddTask && !isWriting) frame.current?.focus({ preventScroll: true })
  }, [last, isDesk, showAddTask])
  useEffect(() => {
    if (selectedId === null) return
    const row = frame.current?.querySelector(`[data-sched-task="${CSS.escape(String(selectedId))}"]`)
    // With 'nearest', a row that is already in full view does not move.
    row?.scrollIntoView({ block: 'nearest' })
  }, [selectedId])

  /** After a note was written, the keys lead on through the lists. */
  const focusFrame = () => requestAnimationFrame(() => isDesk && frame.current?.focus({ preventScroll: true }))
  function edit(task: Task) {
    setSelectedId(task.id)
    // includes compares by identity, so the task must be the object from the rows of this render,
    // not a copy.
    openMobileEditTask(task, inboxRows.includes(task))
  }
  function select(task: Task) {
    setSelectedId(task.id)
    // A press leaves the focus on the row, and the key handler listens only while the frame itself
    // has it.
    frame.current?.focus({ preventScroll: true })
  }

  // Shared by the two places that can show it. Going from one layout to the other mounts the
  // editor anew, since it then sits elsewhere in the tree.
  const sessionEditor = (
    <HyperZelvoSessionEditor
      projectId={project.id}
      value={sessionConfigOf(project) ?? null}
      onChange={hyperzelvo => updateProject(project.id, { hyperzelvo })}
      wide={isTablet && !isDesk}
    />
  )
  const isWide = showsNotes || (isDesk && isSessionOpen)
  return (
    <Layer
      level={70}
      aria-labelledby={titleId}
      onClose={close}
      backdrop={{
        className: `flex flex-col items-center bg-backdrop ${isMobile ? 'justify-end' : 'justify-center p-6'}`,
      }}
      className={`flex w-full animate-appear flex-col overflow-hidden bg-surface shadow-float ${isMobile ? 'h-[92%] rounded-t-xl pb-[env(safe-area-inset-bottom)]' : `h-[85%] rounded-xl ${isWide ? 'max-w-6xl' : 'max-w-3xl'}`}`}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: each row has its buttons; the arrows are a shorter way */}
      <div
        ref={frame}
        tabIndex={-1}
        onKeyDown={event => {
          // Keys typed in a field or on a button inside bubble up to here too. Only those aimed at
          // the frame itself are taken, so typing an e in a note does not jump anywhere.
          const isOwn = event.target === event.currentTarget && isDesk
          if (!isOwn || event.ctrlKey || event.metaKey || event.altKey) return
          // Planned tasks on the left, unscheduled on the right, as they stand on the screen.
          const columns = [scheduledRows, inboxRows].map(tasks => ({ ids: tasks.map(({ id }) => id) }))
          if (event.key.startsWith('Arrow')) setSelectedId(nextGridSelection(columns, selected?.id ?? null, event.key))
          else if (event.key === 'Enter' && selected) edit(selected)
          else if (pressedKey(event)?.toLowerCase() === 'e' && selected && showsNotes) setNoteRequest(noteRequest + 1)
          else return
          // Reached only by a key that was used; the others return before it and keep their normal
          // effect.
          event.preventDefault()
        }}
        className="flex min-h-0 grow flex-col outline-none"
      >
        <PlannerHeader
          titleId={titleId}
          project={project}
          goal={goal}
          hex={hex}
          scheduledCount={scheduledCount}
          hasCompleted={hasCompleted}
          isSessionOpen={isSessionOpen}
          onSessionToggle={() => setSessionOpen(!isSessionOpen)}
          notes={
            isDesk
              ? {
                  areShown: showsNotes,
                  toggle() {
                    setSessionOpen(false)
                    // isSessionOpen still has its value from this render, despite the call above.
                    // If the session covered a sidebar that is switched on, closing it is enough
                    // to bring the notes back, and a toggle would switch them off. With the
                    // session open and the sidebar off, it is switched on; with no session open,
                    // the switch just flips.
                    if (!isSessionOpen || !hasSidebar) toggleSidebar()
                  },
                }
              : undefined
          }
          onClose={close}
        />
        <div className="flex min-h-0 grow">
          {/* Hidden, not gone: what is typed in it stays. */}
          <div
            hidden={isSessionOpen && !isDesk}
            className="@container min-w-0 grow overflow-y-auto overscroll-contain px-4 pt-4 pb-6"
          >
            <div className="mx-auto grid max-w-3xl grid-cols-1 gap-4" {...useKeptFocus('h3')}>
              <ProjectNotes project={project} onFinish={focusFrame} />
              <PlannerQuickAdd
                project={project}
                goal={goal ?? null}
                inbox={inbox}
                hex={hex}
                onAdded={() => setTab('unscheduled')}
              />
              <PlannerTasks
                project={project}
                hex={hex}
                groups={groups}
                scheduledCount={scheduledCount}
                unscheduled={unscheduled}
                tab={hidesScheduled ? 'unscheduled' : tab}
                onTabChange={hidesScheduled ? undefined : setTab}
                selectedId={selectedId}
                onPress={showsNotes ? select : edit}
                onOpen={showsNotes ? edit : undefined}
              />
            </div>
          </div>
          {isSessionOpen && !isDesk && (
            <div className="grow overflow-y-auto overscroll-contain px-4 pt-2 pb-6">
              <BackToTasks onPress={closeSession} />
              {sessionEditor}
            </div>
          )}
          {isSessionOpen && isDesk && (
            <aside aria-label="hyperZELVO" className="w-88 shrink-0 overflow-y-auto border-l p-4">
              {sessionEditor}
            </aside>
          )}
          {showsNotes && <NotesSidebar task={selected} focusRequest={noteRequest} onNoteSaved={focusFrame} />}
        </div>
      </div>
    </Layer>
  )
}
