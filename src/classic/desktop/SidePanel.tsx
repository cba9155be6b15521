/*
 * Shows one of two tab panels beside the calendar, by the active tab in the app context. The tabs
 * at the top set that value, and the body and the foot both follow it: the day comes with quick
 * actions, the inbox with its archived tasks. The tabs and the panel refer to each other by
 * element ids, so these must stay in step.
 */
import { CalendarCheck2, Inbox } from 'lucide-react'
import { NextFrame, useAppContext } from '../../core'
import { onTabKeys, usePanelFocus } from '../../ui/tabKeys'
import { useTranslation } from '../../ui/useTranslation'
import { QuickActionButtons } from '../../views'
import { ArchivedInboxList } from '../inbox/ArchivedInboxList'
import { InboxPanel } from '../inbox/InboxPanel'
import { NotesSheet } from '../NotesSheet'
import { DayPanel } from '../panel/DayPanel'

/** Beside the calendar: the day, or what is still to be planned. */
export function SidePanel() {
  const { tabletActiveTab } = useAppContext()
  // Any value other than this one shows the inbox.
  const isDay = tabletActiveTab === 'zelvo'
  const panelFocus = usePanelFocus<HTMLDivElement>()
  return (
    <aside className="relative flex w-85 max-w-[47.5vw] shrink-0 flex-col border-r">
      <Tabs />
      {/* With a ground of its own, the browser scrolls it without painting it again. */}
      <div
        key={tabletActiveTab}
        {...panelFocus}
        id="side-panel"
        role="tabpanel"
        aria-labelledby={`tab-${tabletActiveTab}`}
        className={`min-h-0 grow overflow-y-auto overscroll-contain bg-ground -outline-offset-2 ${isDay ? 'scroll-pb-20 pb-20' : 'painted-whole'}`}
      >
        {isDay ? <DayPanel /> : <InboxPanel />}
      </div>
      {isDay ? <QuickActionButtons /> : <ArchivedInboxList />}
      {isDay && <AgendaNotes />}
    </aside>
  )
}

/** Today's items have a menu, which opens notes on their cards. The month and the schedule have none. */
function AgendaNotes() {
  const { effectiveViewMode, todayAgenda } = useAppContext()
  // The sheet is mounted just in the two modes named here, and it looks its task up by id in
  // today's agenda. In the other modes this component yields false, which draws nothing.
  const hasCards = effectiveViewMode !== 'month' && effectiveViewMode !== 'sched'
  return !hasCards && <NotesSheet findTask={id => todayAgenda.find(item => item.id === id)} />
}

function Tabs() {
  const { t } = useTranslation()
  const { tabletActiveTab, setTabletActiveTab } = useAppContext()
  const inboxCount = <InboxCount />
  // It changes with the list below it; beside the day, with all else in this panel.
  const count = tabletActiveTab === 'inbox' ? inboxCount : <NextFrame>{inboxCount}</NextFrame>
  // The tab names serve three ends: they are compared with the active tab, passed to its setter,
  // and built into the element ids that the panel is labelled by. The day has no count.
  const tabs = [
    { tab: 'zelvo', label: t('common.zelvo'), Icon: CalendarCheck2, count: null },
    { tab: 'inbox', label: t('settings.inbox'), Icon: Inbox, count },
  ] as const
  return (
    <div role="tablist" onKeyDown={onTabKeys} className="flex shrink-0 border-b bg-surface text-sm">
      {tabs.map(({ tab, label, Icon, count }) => (
        <button
          key={tab}
          id={`tab-${tab}`}
          type="button"
          role="tab"
          aria-selected={tabletActiveTab === tab}
          aria-controls="side-panel"
          onClick={() => setTabletActiveTab(tab)}
          className="flex min-h-(--header-row-height) grow items-center justify-center gap-2 border-b-2 border-transparent text-left leading-4 font-medium text-soft -outline-offset-2 transition-colors hover:bg-well aria-selected:border-accent aria-selected:text-accent"
        >
          <Icon size={18} />
          {label}
          {count}
        </button>
      ))}
    </div>
  )
}

function InboxCount() {
  const { filteredUnscheduledTasks } = useAppContext()
  // Example tasks are left out: with four tasks, one of them an example, the badge says 3. At zero
  // the comparison below yields false, so there is no badge and no bare 0.
  const count = filteredUnscheduledTasks.filter(task => !task.isExample).length
  return (
    count > 0 && (
      <span className="min-w-5 rounded-full bg-accent px-1.5 text-xs/5 font-bold text-on-accent">{count}</span>
    )
  )
}
