/*
 * Sets the wordmark above a scrolling day panel. The quick action buttons stand beside the
 * scroller, not in it, so they stay put while the panel moves. The notes sheet looks tasks up by
 * id in today's agenda alone.
 */
import { useAppContext } from '../../core'
import { BrandWordmark } from '../../ui/BrandWordmark'
import { QuickActionButtons } from '../../views'
import { NotesSheet } from '../NotesSheet'
import { DayPanel } from '../panel/DayPanel'
import { TabHeader } from './TabHeader'

/** Today at a glance. */
export function PhoneHomeTab() {
  const { todayAgenda } = useAppContext()
  return (
    <>
      <TabHeader className="justify-center">
        <h1>
          <BrandWordmark className="text-xl" />
        </h1>
      </TabHeader>
      <div className="relative min-h-0 grow">
        <div className="h-full overflow-y-auto overscroll-contain pb-48">
          <DayPanel />
        </div>
        <QuickActionButtons />
      </div>
      <NotesSheet findTask={id => todayAgenda.find(item => item.id === id)} />
    </>
  )
}
