/*
 * Mounts up to three sheets, each by its own flag in the app context, and ties each to a history
 * key so that Back can close it. Closing only sets the flag to false; the sheet then unmounts with
 * the next render.
 */
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { RecycleBinSheet } from '../../tasks'
import { BottomSheet } from '../../ui/BottomSheet'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { DailySummarySheet } from '../../views'
import { TagFilterList, TagFilterSwitch } from '../panel/TagFilter'

/** What rises over the phone's tabs. */
export function PhoneBottomSheets() {
  const { showMobileRecycleBin, showMobileTagFilter, showMobileDailySummary } = useAppContext()
  const { setShowMobileRecycleBin, setShowMobileDailySummary } = useAppContext()
  // Called whether or not the sheet is there, with `open` as the switch, since a hook must not
  // stand behind a condition.
  useHistoryBackClose({
    open: showMobileRecycleBin,
    key: 'recycleBin',
    onClose: () => setShowMobileRecycleBin(false),
  })
  useHistoryBackClose({
    open: showMobileDailySummary,
    key: 'dailySummary',
    onClose: () => setShowMobileDailySummary(false),
  })
  return (
    <>
      {showMobileRecycleBin && <RecycleBinSheet />}
      {showMobileTagFilter && <TagFilterSheet />}
      {showMobileDailySummary && <DailySummarySheet />}
    </>
  )
}

/**
 * Hands its history key to `BottomSheet`, which is why the parent makes no history call for it.
 */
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
