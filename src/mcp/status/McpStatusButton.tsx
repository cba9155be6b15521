/*
 * Draws an icon button with a coloured dot, and gathers the server's state, its tier and the
 * number of changes into one tooltip. It holds no state of its own: the status object supplies
 * what is shown, and the parent decides what a press opens.
 */
import { Bot } from 'lucide-react'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import type { StatusDot } from './mcpStatus'
import type { McpStatus } from './useMcpStatus'

const dotColors: Record<StatusDot, string> = { red: 'bg-red', blue: 'bg-accent', green: 'bg-green', amber: 'bg-gold' }

interface McpStatusButtonProps {
  mcp: McpStatus
  open: boolean
  toggle(): void
  className?: string
}

/** Whether assistants may ask the planner, and whether they have changed anything. */
export function McpStatusButton({ mcp, open, toggle, className = '' }: McpStatusButtonProps) {
  const { t } = useTranslation()
  // Without a dot the server is off and the journal is empty, so there is nothing to tell or to
  // undo.
  if (!mcp.dot) return null
  const { enabled, tier, journal, writesAutoDisabled } = mcp
  const changes = t('settings.mcpStatusUndoableChanges', { count: journal.total })
  // Parts that don't apply are false and drop out in the filter below. A running server with no
  // changes gives two parts, its state and its tier.
  const state = [
    t(enabled ? 'settings.mcpStatusServerOn' : 'settings.mcpStatusServerOff'),
    enabled && t(tier),
    journal.total > 0 && (enabled ? changes : t('settings.mcpStatusChangesRemain', { changes })),
    writesAutoDisabled && t('settings.mcpStatusWritesAutoDisabledShort'),
  ]
  return (
    <IconButton
      label={t('settings.mcpStatusAriaLabel')}
      title={state.filter(Boolean).join(' · ')}
      aria-expanded={open}
      className={`relative ${className}`}
      onClick={toggle}
    >
      <Bot size={20} />
      <span className={`absolute top-2 right-2 size-2 rounded-full ${dotColors[mcp.dot]}`} />
    </IconButton>
  )
}
