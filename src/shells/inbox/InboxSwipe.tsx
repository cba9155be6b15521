/*
 * Lays two full-size strips behind a card and passes each touch that starts on the card to
 * `handleMobileTaskTouchStart` of the app context, along with the task and the origin 'inbox'. The
 * strips start out hidden and come before the card in the markup, so the card lies over them. No
 * swipe state is kept here.
 */
import { CalendarPlus, type LucideIcon, Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import type { Task } from '../../tasks'

/** Lets a finger slide a card to either side, over what that does. */
export function InboxSwipe({ task, children }: { task: Task; children: ReactNode }) {
  const { t } = useTranslation()
  const { handleMobileTaskTouchStart } = useAppContext()
  return (
    <div className="relative">
      <Strip side="right" Icon={CalendarPlus} label={t('common.schedule')} className="bg-green-600 text-white" />
      <Strip side="left" Icon={Pencil} label={t('common.edit')} className="justify-end bg-amber-400 text-black" />
      <div
        data-swipe-container
        onTouchStart={event => handleMobileTaskTouchStart(event, task, 'inbox')}
        className="relative touch-pan-y select-none [-webkit-touch-callout:none]"
      >
        {children}
      </div>
    </div>
  )
}

interface StripProps {
  /**
   * Names the way the card moves: the 'right' strip has its label at the left edge, which a slide
   * to the right uncovers first.
   */
  side: 'left' | 'right'
  Icon: LucideIcon
  label: string
  className: string
}

const Strip = ({ side, Icon, label, className }: StripProps) => (
  <div data-swipe-strip={side} hidden className="absolute inset-0">
    <span className={`flex size-full items-center gap-2 rounded-md px-4 text-sm font-medium ${className}`}>
      <Icon size={16} />
      {label}
    </span>
  </div>
)
