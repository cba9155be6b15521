/*
 * A round button, fixed near the bottom right corner, that asks for the dialog of time frames by
 * setting a flag in the feature context. It shows only an icon, so its title is also its
 * accessible name.
 */
import { Frame } from 'lucide-react'
import { mayAskAi } from '../../ai'
import { useFeatureContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'

/** Floats above the button for a new task. */
export function FramesButton() {
  const { t } = useTranslation()
  const { setShowFramesModal, aiConfig } = useFeatureContext()
  const frames = t('settings.frames')
  // The second half of the name appears only while mayAskAi allows smart scheduling.
  const title = mayAskAi(aiConfig, 'smartScheduling') ? `${frames} & ${t('shortcuts.smartSchedule')}` : frames
  return (
    <button
      type="button"
      title={title}
      aria-label={title}
      onClick={() => setShowFramesModal(true)}
      className="fixed right-7 bottom-23 z-floating grid size-12 place-items-center rounded-full border bg-surface text-accent shadow-float transition-colors hover:bg-accent-well"
    >
      <Frame size={22} />
    </button>
  )
}
