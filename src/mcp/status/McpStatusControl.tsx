import { useState } from 'react'
import { fetchedScreen } from '../../core'
import { McpStatusButton } from './McpStatusButton'
import { useMcpStatus } from './useMcpStatus'

// Most planners have no such server.
const McpStatusDialog = fetchedScreen(() => import('./McpStatusDialog'), 'McpStatusDialog')

/** The button of a header, and the dialog that it opens. */
export function McpStatusControl({ className }: { className?: string }) {
  const mcp = useMcpStatus()
  const [isOpen, setOpen] = useState(false)
  // It doesn't come back by itself when the server is turned on again.
  if (isOpen && !mcp.visible) setOpen(false)
  return (
    <>
      <McpStatusButton mcp={mcp} open={isOpen} toggle={() => setOpen(!isOpen)} className={className} />
      {isOpen && <McpStatusDialog mcp={mcp} onClose={() => setOpen(false)} />}
    </>
  )
}
