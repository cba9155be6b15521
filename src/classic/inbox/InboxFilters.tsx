/*
 * Puts two buttons above the inbox: one opens the popover with the filters, the other steps
 * through the priorities. Whether the popover is open is local state; the filters themselves are
 * in the app context, which is why both buttons can show by their colour that they narrow the
 * list.
 */
import { ListFilter } from 'lucide-react'
import { useRef, useState } from 'react'
import { useAppContext } from '../../core'
import { mostUrgent, nextPriority, priorities } from '../../tasks'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { InboxFilterPopover } from './InboxFilterPopover'
import { PriorityBars } from './PriorityButton'
import { useInboxFilterActive } from './useInboxFilterActive'

/** What the inbox shows, and from which priority on. */
export function InboxFilters() {
  const { t } = useTranslation()
  const { playUISound } = useAppContext()
  const isActive = useInboxFilterActive()
  // Gives the popover its anchor. It is read only once the popover is open, which takes a press,
  // so the button is mounted by then.
  const button = useRef<HTMLButtonElement>(null)
  const [isOpen, setOpen] = useState(false)
  return (
    <div className="flex gap-1.5">
      <Button
        ref={button}
        aria-label={t('common.filterInbox')}
        title={t('common.filterInbox')}
        aria-expanded={isOpen}
        onClick={() => {
          // Only opens; closing is left to the popover's onClose, which also unmounts it.
          setOpen(true)
          playUISound('click')
        }}
        className={`relative gap-1.5! px-2.5! text-sm ${isActive ? 'text-accent' : ''}`}
      >
        <ListFilter size={16} />
        <span className="@max-[19rem]:hidden">{t('goals.filterButton')}</span>
        {isActive && <span className="absolute top-1 right-1 size-1.5 rounded-full bg-accent" />}
      </Button>
      <PriorityFilter />
      {isOpen && <InboxFilterPopover anchor={button.current} onClose={() => setOpen(false)} />}
    </div>
  )
}

/**
 * Zero stands for no filter: it gets the name for all priorities and no accent colour.
 */
function PriorityFilter() {
  const { t } = useTranslation()
  const { inboxPriorityFilter: priority, setInboxPriorityFilter, playUISound } = useAppContext()
  // A plus says that higher priorities are shown too. The most urgent one has nothing above it and
  // goes without.
  const labels = priorities.map(({ value, label }) =>
    value === 0 ? t('inbox.priorityAll') : t(label) + (value < mostUrgent.value ? '+' : ''),
  )
  // Looks the label up by position, so priorities must be listed in the order of their values,
  // from 0 on. A value outside the list falls back to the first label.
  const shown = labels[priority] ?? labels[0]
  const name = priority ? t('inbox.showingPriorityClick', { priority }) : t('inbox.showingAllPrioritiesClick')
  return (
    <Button
      // Begins with what is to be read on it.
      aria-label={`${shown}${t('common.colon')}${name}`}
      title={name}
      onClick={() => {
        setInboxPriorityFilter(nextPriority)
        playUISound('click')
      }}
      className={`gap-1.5! px-2.5! text-sm ${priority ? 'text-accent' : ''}`}
    >
      <PriorityBars priority={priority} />
      {/* All labels lie in one place, so that the button keeps its width. */}
      <span className="grid text-left @max-[19rem]:hidden">
        {labels.map(label => (
          <span key={label} className={`col-start-1 row-start-1 ${label === shown ? '' : 'invisible'}`}>
            {label}
          </span>
        ))}
      </span>
    </Button>
  )
}
