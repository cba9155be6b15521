/*
 * Draws the inbox: a header with its filters, the cards, and round buttons over their end. One
 * list feeds everything: it decides whether the empty state shows, fills the cards and is where
 * the notes find their task. A task that is not in this list has no notes to show here.
 */
import { Inbox, Plus, Sparkles } from 'lucide-react'
import { useIsScheduleOffered } from '../../ai'
import { useAppContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'
import { ArchivedInboxList } from '../inbox/ArchivedInboxList'
import { InboxCards } from '../inbox/InboxCards'
import { InboxFilters } from '../inbox/InboxFilters'
import { EmptyInbox, useInboxList } from '../inbox/InboxPanel'
import { NotesSheet } from '../NotesSheet'
import { TabHeader } from './TabHeader'

/** What is to be done some day. */
export function PhoneInboxTab() {
  const { t } = useTranslation()
  // Called through an arrow below, so that the click event does not arrive as its argument.
  const { openNewInboxTask } = useAppContext()
  const { places } = useClassic()
  // Decides about the second round button and the room under the cards together. That button's top
  // is at 5.25 + 3 = 8.25rem, so the padding is 10rem; the plus button alone reaches 1 + 3.5 =
  // 4.5rem, and 6rem will do. Whoever moves or resizes a button has to change the padding too.
  const isScheduleOffered = useIsScheduleOffered()
  const tasks = useInboxList()
  // The translated name sets the layout: "Inbox", with 5 letters, keeps its icon and is cut off if
  // need be, while one of 10 loses the icon and may wrap in smaller letters. Nine still counts as
  // short.
  const name = t('settings.inbox')
  // It then needs the room of the icon.
  const isLong = name.length > 9
  // The round buttons hang from the top edge of the strip with the archived list, so they stay
  // above it whatever height it takes.
  return (
    <>
      <TabHeader data-inbox-container className="@container gap-2 pr-3! pl-4!">
        {!isLong && <Inbox size={20} className="shrink-0 text-soft" />}
        <h1 className={`grow font-semibold ${isLong ? 'text-base/5' : 'truncate text-lg'}`}>{name}</h1>
        <InboxFilters />
      </TabHeader>
      <div className="relative flex min-h-0 grow flex-col">
        <div
          className={`grow overflow-y-auto overscroll-contain bg-ground p-3 ${isScheduleOffered ? 'pb-40' : 'pb-24'}`}
        >
          {tasks.length === 0 && <EmptyInbox />}
          <InboxCards tasks={tasks} />
        </div>
        <div className="relative shrink-0">
          <button
            type="button"
            aria-label={t('task.newInbox')}
            title={t('task.newInbox')}
            onClick={() => openNewInboxTask()}
            className="absolute right-4 bottom-full mb-4 grid size-14 place-items-center rounded-full bg-accent text-on-accent shadow-float transition-colors hover:bg-accent-strong"
          >
            <Plus size={26} />
          </button>
          {isScheduleOffered && (
            <button
              type="button"
              aria-label={t('shortcuts.smartSchedule')}
              title={t('shortcuts.smartSchedule')}
              onClick={places.openSmartSchedule}
              className="absolute right-5 bottom-full mb-21 grid size-12 place-items-center rounded-full border bg-surface text-accent shadow-float"
            >
              <Sparkles size={22} />
            </button>
          )}
          <ArchivedInboxList />
        </div>
      </div>
      <NotesSheet findTask={id => tasks.find(task => task.id === id)} />
    </>
  )
}
