import { useAppContext, useFeatureContext } from '../../core'
import { McpStatusControl } from '../../mcp'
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
  const { todayAgenda } = useAppContext()
  const { setShowDayDial } = useFeatureContext()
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
      <NotesSheet findTask={id => todayAgenda.find(item => item.id === id)} />
    </>
  )
}
