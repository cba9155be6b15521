/*
 * Offers the actions for one session in a menu, driven by the shared hzContextMenu, which holds
 * the position, the project id, the date and whether the session is done. The entries pass these
 * ids on to the feature context; adjusting the time opens its dialog by setting that dialog's
 * state. Closing sets the menu state back to null.
 */
import { useFeatureContext } from '../../core'
import { PointerMenu } from '../../ui/PointerMenu'
import { useTranslation } from '../../ui/useTranslation'

/** What can be done with a project's session on one date, at the pointer. */
export function HyperZelvoSessionMenu() {
  const { t } = useTranslation()
  const { projects, hzContextMenu: menu, setHzContextMenu, setHzAdjustModal } = useFeatureContext()
  const { enterHyperZelvoMode, setPendingEditProjectId, cancelHZSession } = useFeatureContext()
  const project = projects.find(({ id }) => id === menu?.projectId)
  if (!menu || !project) return null
  const { x, y, projectId, date, isCompleted } = menu
  const start = { label: 'hyperZELVO', act: () => enterHyperZelvoMode(projectId, date) }
  const cancel = { label: t('focus.cancelSession'), className: 'text-red', act: () => cancelHZSession(projectId, date) }
  // A completed session keeps just the two middle entries, since it can be neither started nor
  // cancelled. Editing takes no date because it concerns the whole project.
  return (
    <PointerMenu
      label={project.title}
      x={x}
      y={y}
      width={168}
      entries={[
        ...(isCompleted ? [] : [start]),
        { label: t('common.edit'), act: () => setPendingEditProjectId(projectId) },
        { label: t('frames.menuAdjustTime'), act: () => setHzAdjustModal({ projectId, date }) },
        ...(isCompleted ? [] : [cancel]),
      ]}
      onClose={() => setHzContextMenu(null)}
    />
  )
}
