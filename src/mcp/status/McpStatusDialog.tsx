/*
 * Shows the status panel in a dialog whose title tells whether the server is on. The dialog and
 * the history hook get the same close callback, and the parent keeps the open state.
 */
import { useId } from 'react'
import { Dialog } from '../../ui/Dialog'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import { McpStatusPanel } from './McpStatusPanel'
import type { McpStatus } from './useMcpStatus'

interface McpStatusDialogProps {
  mcp: McpStatus
  onClose(): void
}

export function McpStatusDialog({ mcp, onClose }: McpStatusDialogProps) {
  const { t } = useTranslation()
  // The key has to stay the same from render to render, which useId sees to.
  useHistoryBackClose({ key: useId(), onClose, coveredBy: '' })
  return (
    <Dialog
      title={t(mcp.enabled ? 'settings.mcpStatusServerOn' : 'settings.mcpStatusServerOff')}
      closeLabel={t('common.close')}
      focusesClose
      hangsFromTop
      onClose={onClose}
    >
      <McpStatusPanel mcp={mcp} />
    </Dialog>
  )
}
