import { GripVertical, Inbox, type LucideIcon, Pencil, Trash2 } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { useAppContext } from '../../core'
import { isEditable, type Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { cardGround } from './cardGround'

interface SwipeFrameProps {
  task: Task
  source: 'calendar' | 'deadline'
  className?: string
  children: ReactNode
}

/** A card for fingers: it is lifted by its grip, and slides to either side over what that does. */
export function SwipeFrame({ task, source, className = '', children }: SwipeFrameProps) {
  const { t } = useTranslation()
  const { darkMode, handleMobileTaskTouchStart } = useAppContext()
  return (
    <div className={`relative ml-3 ${className}`}>
      {!task.imported &&
        (task.isRecurring ? (
          <SwipeStrip side="right" Icon={Trash2} label={t('common.delete')} className="bg-red-600 text-white" />
        ) : (
          <SwipeStrip side="right" Icon={Inbox} label={t('settings.inbox')} className="bg-blue-600 text-white" />
        ))}
      {isEditable(task) && (
        <SwipeStrip
          side="left"
          Icon={Pencil}
          label={t('common.edit')}
          className="justify-end bg-amber-400 text-black"
        />
      )}
      <div
        data-swipe-container
        onTouchStart={event => handleMobileTaskTouchStart(event, task, source)}
        className="relative size-full touch-pan-y select-none [-webkit-touch-callout:none]"
      >
        {/* Paler than the card, whose edge is to be seen. What a finger hits of it lies above the reach of the card's check box. */}
        <span
          data-drag-handle
          className="absolute top-0.75 -left-3 flex h-6 w-5 touch-none items-center rounded-l-sm bg-[color-mix(in_srgb,var(--card-ground)_30%,var(--color-surface))] text-soft after:absolute after:-inset-y-2 after:right-1 after:-left-3 after:z-1"
          style={{ '--card-ground': cardGround(task, darkMode).backgroundColor } as CSSProperties}
        >
          <GripVertical size={12} />
        </span>
        {children}
      </div>
    </div>
  )
}

interface SwipeStripProps {
  side: 'left' | 'right'
  Icon: LucideIcon
  label: string
  className: string
}

/** What a card that is slid to one side lays bare. */
export const SwipeStrip = ({ side, Icon, label, className }: SwipeStripProps) => (
  <div data-swipe-strip={side} hidden className="absolute inset-0">
    <span className={`flex size-full items-center gap-1.5 rounded-md px-3 text-sm ${className}`}>
      <Icon size={14} />
      {label}
    </span>
  </div>
)
