import { X } from 'lucide-react'
import type { ComponentType } from 'react'
import type { VoiceInputProps } from '../../assistant'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { useApplyVoiceInTray } from './useApplyVoiceInTray'

interface TrayVoiceProps extends Pick<VoiceInputProps, 'opening' | 'onClose'> {
  VoiceInput: ComponentType<VoiceInputProps>
}

export function TrayVoice({ VoiceInput, ...input }: TrayVoiceProps) {
  const { t } = useTranslation()
  const apply = useApplyVoiceInTray()
  return (
    <section aria-label={t('voice.title')} className="p-3">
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
