import { useState } from 'react'
import { Layer } from './Layer'
import { stepThrough } from './stepThrough'

/** A finger needs more room. */
const entryHeight = () => (matchMedia('(pointer: coarse)').matches ? 44 : 36)
const padding = 4
const margin = 8

interface PointerMenuProps {
  /** What the menu is about. */
  label: string
  /** Where the pointer was. */
  x: number
  y: number
  /** Longer words make it wider. */
  width: number
  entries: { label: string; className?: string; act(): void }[]
  onClose(): void
}

/** A context menu at the pointer, or as near to it as the window has room. */
export function PointerMenu({ label, x, y, width, entries, onClose }: PointerMenuProps) {
  const [rowHeight] = useState(entryHeight)
  const height = entries.length * rowHeight + 2 * padding
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a second press of the same kind closes
    <div
      onContextMenu={event => {
        event.preventDefault()
        onClose()
      }}
    >
      <Layer
        level={96}
        aria-label={label}
        onClose={onClose}
        onKeyDown={event => stepThrough([...event.currentTarget.querySelectorAll('button')], event)}
        backdrop={{}}
        style={{
          width: 'max-content',
          minWidth: width,
          maxWidth: `calc(100vw - ${2 * margin}px)`,
          padding,
          left: x,
          // Its percents are the menu's own width, which goes by its words.
          translate: `min(0px, 100vw - 100% - ${x + margin}px)`,
          top: Math.min(y, window.innerHeight - height - margin),
        }}
        className="absolute rounded-lg border bg-surface shadow-float"
      >
        {entries.map(({ label, className = '', act }) => (
          <button
            key={label}
            type="button"
            title={label}
            onClick={() => {
              act()
              onClose()
            }}
            style={{ height: rowHeight }}
            className={`block w-full truncate rounded-md px-2 text-left text-sm -outline-offset-2 hover:bg-well ${className}`}
          >
            {label}
          </button>
        ))}
      </Layer>
    </div>
  )
}
