import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'

interface FoldedProps {
  title: string
  isFolded: boolean
  setFolded(isFolded: boolean): void
  children: ReactNode
}

/** A part of a sheet behind its heading. */
export const Folded = ({ title, isFolded, setFolded, children }: FoldedProps) => (
  <details open={!isFolded} onToggle={event => setFolded(!event.currentTarget.open)} className="group border-t pt-2">
    {/* biome-ignore lint/a11y/noStaticElementInteractions: a summary is a button, also for the keys */}
    <summary
      // The browser tells of a toggle only later, when the sheet may be closed already.
      onClick={event => {
        event.preventDefault()
        setFolded(!isFolded)
      }}
      className="flex cursor-pointer list-none items-center justify-between rounded-sm font-semibold pointer-coarse:-mt-2 pointer-coarse:min-h-touch"
    >
      {title}
      <ChevronDown size={16} className="transition-transform group-open:rotate-180" />
    </summary>
    <div className="pt-2">{children}</div>
  </details>
)
