/*
 * Lays a card over two coloured strips, one for scheduling and one for editing, which show as the
 * card slides aside. The strips come first in the markup, so the card is painted over them.
 * Vertical panning stays with the browser, so the list still scrolls under a finger; the touch
 * handler gets the task and the name of the list.
 */
import { CalendarPlus, Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext } from '../../core'
import type { Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { SwipeStrip } from '../../views'

/** Lets a finger slide a card to either side, over what that does. */
export function InboxSwipe({ task, children }: { task: Task; children: ReactNode }) {
  const { t } = useTranslation()
  const { handleMobileTaskTouchStart } = useAppContext()
  return (
    <div className="relative">
      <SwipeStrip side="right" Icon={CalendarPlus} label={t('common.schedule')} className="bg-green-600 text-white" />
      <SwipeStrip side="left" Icon={Pencil} label={t('common.edit')} className="justify-end bg-amber-400 text-black" />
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
