import { useEffect, useState } from 'react'
import { onForeground } from '../../core'
import { isAndroidShell, phoneBridge } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'

function mayAskForQuiet(): boolean {
  const bridge = isAndroidShell() ? phoneBridge() : undefined
  try {
    return Boolean(bridge?.requestDndPermission) && !bridge?.isDndPermissionGranted?.()
  } catch {
    return true
  }
}

/** On Android, notifications rest during the session once the user has allowed it. */
export function QuietPhoneHint({ children }: { children: string }) {
  const { t } = useTranslation()
  const [isShown, setShown] = useState(mayAskForQuiet)
  // The user allows it in the phone's own settings.
  useEffect(() => onForeground(() => setShown(mayAskForQuiet())), [])
  if (!isShown) return null
  return (
    <p className="flex items-center gap-3 text-sm text-soft">
      <span className="grow">{children}</span>
      <Button onClick={() => phoneBridge()?.requestDndPermission?.()}>{t('focus.grantAccess')}</Button>
    </p>
  )
}
