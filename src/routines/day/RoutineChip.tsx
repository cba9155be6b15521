import { X } from 'lucide-react'
import { type ReactNode, useState } from 'react'

interface RoutineChipProps {
  children: ReactNode
  /** Stands behind the name, with a press of its own. */
  aside?: ReactNode
  hint?: string
  isPicked?: boolean
  onPress(): void
  removeLabel: string
  onRemove(): void
}

/** Under the pointer it can be removed, too. A first tap shows that button, the second one counts. */
export function RoutineChip({ children, aside, hint, isPicked, onPress, removeLabel, onRemove }: RoutineChipProps) {
  const [isTapped, setTapped] = useState(false)
  return (
    <li
      data-row
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) setTapped(false)
      }}
      className={`group flex max-w-full items-center rounded-md border bg-surface transition-colors hover:bg-well ${isPicked ? 'border-accent text-accent' : ''} ${aside ? 'flex-wrap justify-end' : ''}`}
    >
      <button
        type="button"
        title={hint}
        aria-pressed={isPicked}
        onClick={event => {
          const isTap = event.detail > 0 && matchMedia('(pointer: coarse)').matches
          // Safari gives a pressed button no focus by itself.
          if (isTap) event.currentTarget.focus()
          setTapped(isTap && !isTapped)
          if (!isTap || isTapped) onPress()
        }}
        className={`min-h-9 min-w-0 grow rounded-md px-3 py-1 text-left pointer-coarse:min-h-touch ${aside ? 'w-min break-keep wrap-break-word' : 'wrap-anywhere'}`}
      >
        {children}
      </button>
      {/* With a mouse, it comes over the end of the name. */}
      <button
        type="button"
        title={removeLabel}
        aria-label={removeLabel}
        onClick={onRemove}
        className={`grid shrink-0 place-items-center rounded-md text-soft hover:text-red pointer-coarse:order-last pointer-coarse:size-touch pointer-fine:-ml-6 pointer-fine:h-9 pointer-fine:w-6 pointer-fine:self-start pointer-fine:bg-inherit pointer-fine:opacity-0 pointer-fine:group-hover:opacity-100 pointer-fine:focus-visible:opacity-100 ${isTapped ? '' : 'pointer-coarse:hidden'}`}
      >
        <X size={16} />
      </button>
      {aside}
    </li>
  )
}
