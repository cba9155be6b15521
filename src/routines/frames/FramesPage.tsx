import { useState } from 'react'
import { useTranslation } from '../../ui/useTranslation'
import { type EditedFrame, FrameManager, managerTitle } from './FrameManager'

/** The same as a page of the phone's settings. */
export function FramesPage() {
  const { t } = useTranslation()
  const [edited, edit] = useState<EditedFrame>(null)
  return (
    <section className="grid grid-cols-1 gap-4">
      {/* The list stands under the title of its page. */}
      {edited && <h2 className="text-lg font-semibold">{t(managerTitle(edited))}</h2>}
      <FrameManager edited={edited} edit={edit} />
    </section>
  )
}
