import { useTranslation } from '../../ui/useTranslation'
import { McpStatusPanel } from './McpStatusPanel'
import type { McpStatus } from './useMcpStatus'

/** The panel as the tray's small window has room for it. */
export function McpStatusCard({ mcp }: { mcp: McpStatus }) {
  const { t } = useTranslation()
  return (
    <section className="grid grid-cols-1 gap-2 border-b bg-surface px-3 pt-2 pb-3">
      <h2 className="font-semibold">{t(mcp.enabled ? 'settings.mcpStatusServerOn' : 'settings.mcpStatusServerOff')}</h2>
      <McpStatusPanel mcp={mcp} />
    </section>
  )
}
