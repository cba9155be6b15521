import { useFeatureContext } from '../../core'
import { PointerMenu } from '../../ui/PointerMenu'

/** What can be done with a project's session on one date, at the pointer. */
export function HyperZelvoSessionMenu() {
  const { projects, hzContextMenu: menu, setHzContextMenu, setHzAdjustModal } = useFeatureContext()
  const { enterHyperZelvoMode, setPendingEditProjectId, cancelHZSession } = useFeatureContext()
  const project = projects.find(({ id }) => id === menu?.projectId)
  if (!menu || !project) return null
  const { x, y, projectId, date, isCompleted } = menu
  const start = { label: 'hyperZELVO', act: () => enterHyperZelvoMode(projectId, date) }
  const cancel = { label: 'Cancel session', className: 'text-red', act: () => cancelHZSession(projectId, date) }
  return (
    <PointerMenu
      label={project.title}
      x={x}
      y={y}
      width={168}
      entries={[
        ...(isCompleted ? [] : [start]),
        { label: 'Edit', act: () => setPendingEditProjectId(projectId) },
        { label: 'Adjust time', act: () => setHzAdjustModal({ projectId, date }) },
        ...(isCompleted ? [] : [cancel]),
      ]}
      onClose={() => setHzContextMenu(null)}
    />
  )
}
