import { useEffect } from 'react'
import { type SharedSetter, useCommands, useSharedState } from '../../core'
import { defaultTaskColor } from '../../lib/taskColors'
import { usualMinutes } from '../../lib/usualMinutes'
import { desktopBridge } from '../../platform/bridges'
import { readSession, writeSession } from '../../platform/sessionStore'
import type { Task } from '../../tasks'
import { sendKeptThoughts, sendThought } from './sendActions'

const textKey = 'tolvane-tray-quick-add-text'

/** The tray's field for a new task. What stands in it outlives a reload. */
export function useQuickAdd({ setUnscheduledTasks }: { setUnscheduledTasks: SharedSetter<Task[]> }) {
  const [quickAddText, setText] = useSharedState(() => readSession(textKey) ?? '')

  useEffect(() => {
    // Not at once after a reload: while there is no main window, each attempt ends in another one.
    let wasHidden = false
    return desktopBridge()?.onTrayVisibility?.(isVisible => {
      if (isVisible && wasHidden) sendKeptThoughts()
      wasHidden = !isVisible
    })
  }, [])

  function setQuickAddText(text: string) {
    setText(text)
    writeSession(textKey, text || null)
  }

  const commands = useCommands({
    setQuickAddText,
    addQuickTask() {
      const title = setText.now().trim()
      if (!title) return
      const task: Task = {
        id: crypto.randomUUID(),
        title,
        duration: usualMinutes,
        color: defaultTaskColor,
        completed: false,
        isAllDay: false,
        notes: '',
        subtasks: [],
        priority: 0,
      }
      setUnscheduledTasks(tasks => [...tasks, task])
      setQuickAddText('')
      sendThought(task)
    },
  })
  return { quickAddText, ...commands }
}
