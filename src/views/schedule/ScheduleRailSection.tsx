/*
 * Draws a titled section that folds when its heading is pressed and remembers through a stored
 * flag whether it is open.
 */
import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { useStoredFlag } from '../preferences'

interface ScheduleRailSectionProps {
  title: string
  /**
   * Becomes part of the stored key, so a renamed value would no longer find the state kept under
   * the old one.
   */
  storageKey: 'presets' | 'colors' | 'tags' | 'projects' | 'recurring'
  count?: number
  children: ReactNode
}

/**
 * A closed section does not render its children, so state held inside them is lost on folding. A
 * count of 0, or none given, shows no number.
 */
export function ScheduleRailSection({ title, storageKey, count = 0, children }: ScheduleRailSectionProps) {
  const [isOpen, toggle] = useStoredFlag(`dar-adarave-sched-rail-${storageKey}`, true)
  return (
    <section className="grid grid-cols-1 gap-2 border-t py-2">
      <h2>
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={toggle}
          className="flex w-full items-center gap-2 py-1 text-left text-sm font-semibold text-soft uppercase hover:text-ink"
        >
          {title}
          {count > 0 && <span className="text-accent">{count}</span>}
          <ChevronDown size={16} className={`ml-auto transition-transform ${isOpen ? '' : '-rotate-90'}`} />
        </button>
      </h2>
      {isOpen && children}
    </section>
  )
}
