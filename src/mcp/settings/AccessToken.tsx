/*
 * Shows the access token in a field that can be revealed and copied, with a button to replace it.
 * The token is never stored here: a new one arrives through the props, while `rotate` merely tells
 * whether the change succeeded, which picks the hint below the field.
 */
import { useState } from 'react'
import { Button } from '../../ui/Button'
import { CopyButton } from '../../ui/CopyButton'
import { SecretField } from '../../ui/SecretField'
import { useTranslation } from '../../ui/useTranslation'

interface AccessTokenProps {
  token: string
  /** Answers whether there is a new one. */
  rotate(): Promise<boolean>
}

/** What an assistant has to know to be let in. */
export function AccessToken({ token, rotate }: AccessTokenProps) {
  const { t } = useTranslation()
  // Follows the latest attempt, so a rotation that fails after a successful one brings the
  // ordinary hint back.
  const [isRotated, setRotated] = useState(false)

  return (
    <div className="grid grid-cols-1 gap-1">
      <div className="flex flex-wrap items-end gap-x-1 gap-y-2">
        <SecretField
          readOnly
          autoComplete="off"
          label={t('settings.mcpAccessToken')}
          toggleLabels={{ show: t('settings.mcpShowToken'), hide: t('settings.mcpHideToken') }}
          value={token}
          onFocus={({ target }) => target.select()}
          className="min-w-40 grow"
        />
        <CopyButton label={t('settings.mcpCopyToken')} text={token} />
        <Button title={t('settings.mcpRotateTokenTitle')} onClick={async () => setRotated(await rotate())}>
          {t('settings.mcpRotateToken')}
        </Button>
      </div>
      <p className="text-sm text-soft" role="status">
        {t(isRotated ? 'settings.mcpTokenRotatedHint' : 'settings.mcpTokenHint')}
      </p>
    </div>
  )
}
