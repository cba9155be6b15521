/*
 * Draws a bar with an arrow button at either end and the caller's content between them, holding no
 * position of its own: a press only reports a direction.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { IconButton } from '../../ui/IconButton'

interface StepperProps {
  backLabel: string
  nextLabel: string
  /**
   * Gets -1 from the left arrow and 1 from the right; how far a step goes is up to the caller.
   */
  onStep(direction: -1 | 1): void
  /** Stands between the arrows. */
  children: ReactNode
}

/** Leads to the day, month or year before and after. */
export const Stepper = ({ backLabel, nextLabel, onStep, children }: StepperProps) => (
  <div className="flex items-center justify-between rounded-lg bg-surface text-center shadow-card">
    <IconButton label={backLabel} className="h-auto min-h-touch self-stretch rounded-lg!" onClick={() => onStep(-1)}>
      <ChevronLeft size={20} />
    </IconButton>
    {children}
    <IconButton label={nextLabel} className="h-auto min-h-touch self-stretch rounded-lg!" onClick={() => onStep(1)}>
      <ChevronRight size={20} />
    </IconButton>
  </div>
)
