import type { Task } from '../../tasks'
import { type ChipReach, ProjectFilterChip } from '../../views'
import { type ClassicForm, useClassic } from '../classicForm'

interface ProjectChipProps {
  task: Task
  /** On the colour of an inbox card. */
  isOnCard?: boolean
}

/** How far a chip reaches: less where the inbox and the day are not side by side. */
function reachOf(form: ClassicForm, isOnCard: boolean): ChipReach {
  if (isOnCard) return form === 'desktop' ? 'wholeInbox' : 'inboxProjects'
  return form === 'phone' ? 'timelines' : 'wholeInbox'
}

/** The project of an item in the agenda or the inbox. */
export function ProjectChip({ task, isOnCard = false }: ProjectChipProps) {
  const look = isOnCard
    ? 'bg-black/20 ring-white outline-current hover:bg-black/35'
    : 'bg-well text-ink ring-accent hover:bg-accent-well'
  return (
    <ProjectFilterChip task={task} reach={reachOf(useClassic().form, isOnCard)} className={`block px-2.5 ${look}`} />
  )
}
