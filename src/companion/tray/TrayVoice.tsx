import { X } from 'lucide-react'
import { type ComponentType, useState } from 'react'
import type { VoiceInputProps } from '../../ai'
import { useEscape } from '../../ui/escapeStack'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { useApplyVoiceInTray } from './useApplyVoiceInTray'

interface TrayVoiceProps extends Pick<VoiceInputProps, 'opening' | 'onClose'> {
  VoiceInput: ComponentType<VoiceInputProps>
}

/** Space and Enter belong to the voice input while it is open, then again to the button that opened it. */
const lendFocus = (opener: Element | null) => (panel: HTMLElement) => {
  // Where only typing is left, the text field has it already.
  if (!panel.contains(document.activeElement)) panel.focus({ preventScroll: true })
  return () => {
    if (panel.contains(document.activeElement) && opener instanceof HTMLElement) opener.focus()
  }
}

export function TrayVoice({ VoiceInput, ...input }: TrayVoiceProps) {
  const { t } = useTranslation()
  const apply = useApplyVoiceInTray()
  const [holdFocus] = useState(() => lendFocus(document.activeElement))
  useEscape(true, input.onClose)
  return (
    <section ref={holdFocus} tabIndex={-1} aria-label={t('voice.title')} className="p-3 outline-none">
      <div className="mb-2 flex items-center justify-between">
        <h2 className="font-semibold">{t('voice.title')}</h2>
        <IconButton label={t('common.close')} onClick={input.onClose}>
          <X size={20} />
        </IconButton>
      </div>
      <VoiceInput apply={apply} {...input} />
    </section>
  )
}
