/*
 * Puts the frame manager into a dialog. What is being edited is held here and passed down, because
 * the dialog depends on it as well, for its title and for what a click on the backdrop does.
 */
import { useState } from 'react'
import { mayAskAi } from '../../ai'
import { useFeatureContext } from '../../core'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'
import { type EditedFrame, FrameManager, managerTitle } from './FrameManager'

/** The time frames, on desks and tablets. */
export function FramesModal() {
  const { t } = useTranslation()
  const { setShowFramesModal, aiConfig } = useFeatureContext()
  // Null while nothing is edited; only then does the backdrop close the dialog.
  const [edited, edit] = useState<EditedFrame>(null)
  return (
    <Dialog
      title={t(managerTitle(edited))}
      closeLabel={t('common.close')}
      onClose={() => setShowFramesModal(false)}
      closesOnBackdrop={!edited}
      hangsFromTop={mayAskAi(aiConfig, 'smartScheduling')}
    >
      <FrameManager edited={edited} edit={edit} />
    </Dialog>
  )
}
