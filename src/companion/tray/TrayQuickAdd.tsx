/*
 * Puts a text field at the top of the tray window that adds a task to the inbox, next to buttons
 * for search, voice and the assistants' status. The text and the adding live in `useQuickAdd`,
 * which gets the setter of the unscheduled tasks. The bridge can call for the focus, and hiding
 * the window closes the status card.
 */
import { Mic, Search } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useAppContext } from '../../core'
import { isComposing } from '../../lib/composition'
import { McpStatusButton, McpStatusCard, useMcpStatus } from '../../mcp'
import { desktopBridge } from '../../platform/bridges'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { useQuickAdd } from './useQuickAdd'

interface TrayQuickAddProps {
  onSearch(): void
  onVoice(): void
}

/** A thought for the inbox, and the ways to the search and the microphone. */
export function TrayQuickAdd({ onSearch, onVoice }: TrayQuickAddProps) {
  const { t } = useTranslation()
  const { setUnscheduledTasks } = useAppContext()
  const { quickAddText, setQuickAddText, addQuickTask } = useQuickAdd({ setUnscheduledTasks })
  // Held as a ref because the focus call comes from the shell, outside React's rendering.
  const field = useRef<HTMLInputElement>(null)
  const mcp = useMcpStatus()
  // The card also needs `mcp.visible`, so this alone does not show it.
  const [showsAssistants, setShowsAssistants] = useState(false)
  useEffect(
    () =>
      desktopBridge()?.onFocusQuickAdd?.(() => {
        // Selecting after the focus lets new typing replace any text left over from before.
        field.current?.focus()
        field.current?.select()
      }),
    [],
  )
  // Opened anew, the window begins with the day.
  useEffect(() => desktopBridge()?.onTrayVisibility?.(isVisible => isVisible || setShowsAssistants(false)), [])
  return (
    <>
      <div className="flex items-center gap-1 border-b bg-surface p-2">
        <input
          ref={field}
          aria-label={t('task.addToInbox')}
          placeholder={t('task.addToInbox')}
          value={quickAddText}
          onChange={event => setQuickAddText(event.target.value)}
          onKeyDown={event => {
            // While an input method composes a character, Enter and Escape belong to it; without
            // this, confirming a word would add an unfinished task.
            if (isComposing(event.nativeEvent)) return
            if (event.key === 'Enter') addQuickTask()
            if (event.key === 'Escape') setQuickAddText('')
          }}
          className="h-touch min-w-0 grow rounded-md border border-edge bg-ground px-3"
        />
        <IconButton label={t('shortcuts.searchTasks')} onClick={onSearch}>
          <Search size={20} />
        </IconButton>
        <IconButton label={t('voice.title')} onClick={onVoice}>
          <Mic size={20} />
        </IconButton>
        <McpStatusButton mcp={mcp} open={showsAssistants} toggle={() => setShowsAssistants(!showsAssistants)} />
      </div>
      {showsAssistants && mcp.visible && <McpStatusCard mcp={mcp} />}
    </>
  )
}
