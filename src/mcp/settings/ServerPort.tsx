/*
 * Shows the address of the server and lets the user set another port. What is typed stays apart
 * from the port in the snapshot until the shell has accepted it, so the address changes only with
 * a new snapshot.
 */
import { useState } from 'react'
import type { LocalIntegrationsSnapshot } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import type { SendAction } from './useIntegrations'

interface ServerPortProps {
  snapshot: LocalIntegrationsSnapshot
  send: SendAction
}

/** Where assistants find the server. */
export function ServerPort({ snapshot: { config, ports }, send }: ServerPortProps) {
  const { t } = useTranslation()
  // Null means untouched and shows the port in force; '' means emptied by the user, which can be
  // applied.
  const [typed, setTyped] = useState<string | null>(null)
  // Falls back on the default port while the effective one is 0 or absent.
  const address = `http://127.0.0.1:${ports.mcpEffective || ports.mcpDefault}/mcp`

  async function apply() {
    // ' 80 ' is sent as '80', and blanks alone as null, which asks for no override. After a
    // refusal the text stays, ready to be corrected.
    if (await send({ type: 'set-mcp-port', portOverride: typed?.trim() || null })) setTyped(null)
  }

  return (
    <form
      className="grid grid-cols-1 gap-1"
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        // Enter can submit the form even while the Apply button is hidden.
        if (typed !== null) apply()
      }}
    >
      <div className="flex flex-wrap items-end gap-3">
        <TextField
          label={t('settings.mcpPort')}
          inputMode="numeric"
          autoComplete="off"
          placeholder={String(ports.mcpDefault)}
          value={typed ?? config.mcp.portOverride ?? ''}
          onChange={({ target }) => setTyped(target.value)}
          className="w-40"
        />
        {typed !== null && (
          <Button type="submit" look="primary">
            {t('common.apply')}
          </Button>
        )}
      </div>
      <p className="text-sm text-soft">
        {t('settings.mcpEndpoint')}
        {t('common.colon')}
        <span className="text-ink select-all">{address}</span>
        {t('common.stop')}
        {t('settings.mcpPortHint')}
      </p>
    </form>
  )
}
