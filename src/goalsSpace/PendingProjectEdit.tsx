import { useFeatureContext } from '../core'
import { ProjectForm } from './SpaceEditors'

/** The editor of a project, for those who ask for it from outside the space. */
export function PendingProjectEdit() {
  const { pendingEditProjectId, setPendingEditProjectId } = useFeatureContext()
  return pendingEditProjectId && <ProjectForm id={pendingEditProjectId} onClose={() => setPendingEditProjectId(null)} />
}
