import { useState } from 'react'
import { useFeatureContext } from '../../core'
import { SheetDialog } from '../../editing'
import { useTranslation } from '../../ui/useTranslation'
import { useApplyVoice } from './apply/useApplyVoice'
import type { VoiceOpening } from './useVoiceDialog'
import { VoiceInput } from './VoiceInput'

export function VoiceDialog() {
  const { showVoiceInput } = useFeatureContext()
  return showVoiceInput && <OpenDialog opening={showVoiceInput} />
}

/** Closing it ends whatever it does: what is heard or sent by then counts no more. */
function OpenDialog({ opening }: { opening: VoiceOpening }) {
  const { t } = useTranslation()
  const { closeVoiceInput } = useFeatureContext()
  const apply = useApplyVoice()
  const [isCorrected, setCorrected] = useState(false)
  return (
    <SheetDialog
      historyKey="tlVoiceInput"
      title={t('voice.title')}
      closeLabel={t('common.close')}
      hangsFromTop
      closesOnBackdrop={!isCorrected}
      onClose={closeVoiceInput}
    >
      <VoiceInput opening={opening} apply={apply} onCorrected={setCorrected} onClose={closeVoiceInput} />
    </SheetDialog>
  )
}
