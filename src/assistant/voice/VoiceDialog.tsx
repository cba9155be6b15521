import { useFeatureContext } from '../../core'
import { SheetDialog } from '../../editing'
import { useTranslation } from '../../ui/useTranslation'
import { useApplyVoice } from './apply/useApplyVoice'
import { VoiceInput } from './VoiceInput'

/** Closing it ends whatever it does: what is heard or sent by then counts no more. */
export function VoiceDialog() {
  const { t } = useTranslation()
  const { showVoiceInput, closeVoiceInput } = useFeatureContext()
  const apply = useApplyVoice()
  if (!showVoiceInput) return null
  return (
    <SheetDialog
      historyKey="tlVoiceInput"
      title={t('voice.title')}
      closeLabel={t('common.close')}
      hangsFromTop
      onClose={closeVoiceInput}
    >
      <VoiceInput opening={showVoiceInput} apply={apply} onClose={closeVoiceInput} />
    </SheetDialog>
  )
}
