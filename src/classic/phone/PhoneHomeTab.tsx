/*
 * Draws the home tab: the day's panel scrolls beneath a header, the quick actions lie over its
 * end, and a sheet shows the notes of a task. The button with the dial only sets a flag in the
 * feature context.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { McpStatusControl } from '../../mcp'
import { locateTask } from '../../tasks'
import { BrandWordmark } from '../../ui/BrandWordmark'
import { DialGlyph } from '../../ui/DialGlyph'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { QuickActionButtons } from '../../views'
import { NotesSheet } from '../NotesSheet'
import { DayPanel } from '../panel/DayPanel'
import { TabHeader } from './TabHeader'

/** Today at a glance. */
export function PhoneHomeTab() {
  const { t } = useTranslation()
  const { setShowDayDial } = useFeatureContext()
  // The scroll padding equals the sticky header's height, 3.5rem, so what is scrolled into view
  // does not end up under it. In short windows the header scrolls away and the padding is 0. The
  // room at the bottom lets the panel's last lines come out from behind the buttons.
  return (
    <>
      <div className="relative min-h-0 grow">
        <div className="h-full scroll-pt-14 overflow-y-auto overscroll-contain pb-48 short:scroll-pt-0 short:pb-20">
          <TabHeader className="sticky top-0 z-10 justify-center short:relative">
            <McpStatusControl className="absolute left-2" />
            <h1>
              <BrandWordmark className="text-xl" />
            </h1>
            <IconButton
              label={t('shortcuts.dayDial')}
              className="absolute right-2"
              onClick={() => setShowDayDial(true)}
            >
              <DialGlyph />
            </IconButton>
          </TabHeader>
          <DayPanel />
        </div>
        <QuickActionButtons />
      </div>
      <HomeNotesSheet />
    </>
  )
}

/** Also of another day or the inbox: they may have been open beside it until the window got narrow. */
function HomeNotesSheet() {
  const { todayAgenda, tasks, unscheduledTasks, recurringTasks } = useAppContext()
  const lists = { tasks, unscheduledTasks, recurringTasks }
  // Today's agenda is searched first, then the three lists; an id found in neither gives
  // undefined.
  return <NotesSheet findTask={id => todayAgenda.find(item => item.id === id) ?? locateTask(id, lists)?.task} />
}
