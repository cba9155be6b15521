import { useEffect, useState } from 'react'
import { canSeal } from '../../platform/secrets'
import { useTranslation } from '../../ui/useTranslation'

/** For the field of a secret that this browser can't keep sealed. */
export function useSealHint(): string | false {
  const { t } = useTranslation()
  const [isSealed, setSealed] = useState(true)
  useEffect(() => {
    canSeal().then(setSealed)
  }, [])
  return !isSealed && t('settings.aiApiKeyHint')
}
