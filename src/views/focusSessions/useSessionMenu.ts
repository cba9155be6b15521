import type { MouseEvent } from 'react'
import { useFeatureContext } from '../../core'
import type { HyperZelvoSession } from '../../routines'

/** Opens the session's menu at the pointer; to be spread on what stands for the session. */
export function useSessionMenu() {
  const { setHzContextMenu } = useFeatureContext()
  return ({ project, date, isCompleted }: HyperZelvoSession) => ({
    'data-ctx-menu': '',
    onContextMenu(event: MouseEvent) {
      event.preventDefault()
      event.stopPropagation()
      setHzContextMenu({ x: event.clientX, y: event.clientY, projectId: project.id, date, isCompleted })
    },
  })
}
