/*
 * Shows the recycle bin, the tag filter and the daily summary as bottom sheets, each while its
 * flag in the app context is set. The bin and the summary take their frame as a component: they
 * give it the props of a corner sheet, and it adds a history key and a title and draws a bottom
 * sheet instead. The tag filter is put together here.
 */
import type { ComponentProps } from 'react'
import { useAppContext } from '../../core'
import { RecycleBinSheet } from '../../editing'
import { BottomSheet } from '../../ui/BottomSheet'
import type { CornerSheet } from '../../ui/CornerSheet'
import { useTranslation } from '../../ui/useTranslation'
import { DailySummarySheet } from '../../views'
import { TagFilterList, TagFilterSwitch } from '../panel/TagFilter'

/** What rises over the phone's tabs. */
export function PhoneBottomSheets() {
  const { showMobileRecycleBin, showMobileTagFilter, showMobileDailySummary } = useAppContext()
  return (
    <>
      {showMobileRecycleBin && <RecycleBinSheet Sheet={BinFrame} />}
      {showMobileTagFilter && <TagFilterSheet />}
      {showMobileDailySummary && <DailySummarySheet Sheet={SummaryFrame} />}
    </>
  )
}

type FrameProps = ComponentProps<typeof CornerSheet>

/**
 * Has to stay outside the component that passes it on: a function made anew at each draw would be
 * a new component type to React, which would mount the sheet again and lose its state.
 */
function BinFrame(sheet: FrameProps) {
  const { t } = useTranslation()
  // Examples don't count: with three deleted tasks, one of them an example, the title ends in
  // "(2)".
  const count = useAppContext().deletedTasks.filter(entry => !entry.isExample).length
  const title = `${t('app.recycleBin')} (${count})`
  // What follows the spread wins over props of the same name from the sheet.
  return <Frame {...sheet} historyKey="recycleBin" title={title} closeLabel={t('app.closeRecycleBin')} />
}

function SummaryFrame(sheet: FrameProps) {
  return <Frame {...sheet} historyKey="dailySummary" title={useTranslation().t('app.dailySummary')} />
}

/** Around what wide screens show in a corner. */
const Frame = ({
  historyKey,
  title,
  closeLabel,
  onClose,
  children,
}: FrameProps & { historyKey: string; title: string }) => (
  <BottomSheet historyKey={historyKey} title={title} closeLabel={closeLabel} isCard onClose={onClose}>
    <div className="-mx-4 -mb-2 grid grid-cols-1 pt-1 each:max-h-none! each:overflow-visible!">{children}</div>
  </BottomSheet>
)

function TagFilterSheet() {
  const { t } = useTranslation()
  const { setShowMobileTagFilter } = useAppContext()
  return (
    <BottomSheet
      historyKey="tagFilter"
      title={t('common.filterByTag')}
      closeLabel={t('app.closeTagFilter')}
      action={<TagFilterSwitch />}
      isCard
      onClose={() => setShowMobileTagFilter(false)}
    >
      <TagFilterList />
    </BottomSheet>
  )
}
