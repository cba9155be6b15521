/*
 * Shows what other programs may do with the planner and lets the user change it. The snapshot from
 * `useIntegrations` is the one source for what is displayed, so a switch or card moves only once a
 * change has come back in it. Changes of read tier or write access go through `ask`, which sends
 * them at once or first shows their consent notices one by one; the other settings are sent
 * directly. The server's own settings appear only while reading is allowed.
 */
import { useState } from 'react'
import { assistantSecretsKey } from '../../platform/assistantServer'
import { readText } from '../../platform/localStore'
import { RelayKey } from '../../sync'
import { RadioCard } from '../../ui/RadioCard'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { AccessToken } from './AccessToken'
import { ClaudeSetup } from './ClaudeSetup'
import { ConsentDialog } from './ConsentDialog'
import { type AskedChange, readTiers, tierChange, writesChange } from './consentNotices'
import { ErrorBox } from './ErrorBox'
import { ServerPort } from './ServerPort'
import { useIntegrations } from './useIntegrations'

/** What other programs on this computer may do with the planner. */
export function LocalIntegrationsPage() {
  const { snapshot, send, error, forgetError } = useIntegrations()
  const { t } = useTranslation()
  // The change that waits for consent, with the notices still to be accepted; null while no dialog
  // is open.
  const [asked, setAsked] = useState<AskedChange | null>(null)
  // Nothing can be shown before the first snapshot, and the lines below rely on it.
  if (!snapshot) return null
  const { mcp, streamDeck } = snapshot.config
  const { status, ports } = snapshot
  // A browser with a key of its own needs none of the relays, unless another one has consented since.
  const mayNeedRelayKey = mcp.readTier === 'off' && (error !== null || readText(assistantSecretsKey) === null)

  function ask(change: AskedChange) {
    // Clears the message of an earlier failure even when a dialog comes first and nothing is sent
    // yet.
    forgetError()
    if (change.notices.length > 0) setAsked(change)
    else send(change.action)
  }

  // Takes off the notice just accepted. From off to the calendar tier there are two: the first
  // acceptance leaves the calendar notice and sends nothing, the second leaves none, closes the
  // dialog and sends the action.
  function accept({ notices: [, ...notices], action }: AskedChange) {
    // The action is passed on unchanged, since it already contains the confirmations for all its
    // notices; it must not be sent while one of them is open.
    setAsked(notices.length > 0 ? { notices, action } : null)
    if (notices.length === 0) send(action)
  }

  // Always the first of those left. Its title serves as the key of the dialog, so the next notice
  // gets a new dialog instead of reusing the old one.
  const notice = asked?.notices[0]
  return (
    <div className="grid grid-cols-1 gap-5">
      <p className="text-sm text-soft">{t('settings.localIntegrationsDesc')}</p>
      {streamDeck && (
        <div>
          <Switch
            label={t('settings.streamDeckSupport')}
            hint={t('settings.streamDeckSupportDesc', { port: ports.streamDeck })}
            checked={streamDeck.enabled}
            onChange={enabled => send({ type: 'set-stream-deck', enabled })}
          />
          {streamDeck.enabled && status.streamDeck?.error && <ErrorBox error={status.streamDeck.error} />}
        </div>
      )}
      <section className="grid grid-cols-1 gap-3">
        <div>
          <p className="font-semibold">{t('settings.mcpServerTitle')}</p>
          <p className="text-sm text-soft">{t('settings.mcpServerDesc')}</p>
        </div>
        <fieldset className="grid grid-cols-1 gap-2">
          <legend className="sr-only">{t('settings.mcpReadAccess')}</legend>
          {readTiers.map(({ tier, label, description }) => (
            <RadioCard
              key={tier}
              name="mcp-read-tier"
              label={t(label)}
              hint={t(description)}
              isChosen={mcp.readTier === tier}
              onChoose={() => ask(tierChange(mcp.readTier, tier))}
            />
          ))}
        </fieldset>
        {mayNeedRelayKey && <RelayKey />}
      </section>
      {mcp.readTier !== 'off' && (
        <>
          <Switch
            label={t('settings.mcpAllowScheduleChanges')}
            hint={t('settings.mcpAllowScheduleChangesDesc')}
            checked={mcp.writesEnabled}
            onChange={enabled => ask(writesChange(enabled))}
          />
          <AccessToken token={mcp.token} rotate={() => send({ type: 'rotate-token' })} />
          <ServerPort snapshot={snapshot} send={send} />
          <ClaudeSetup />
          {status.mcp.running && (
            <p className="text-sm text-green">{t('settings.mcpServerRunning', { port: ports.mcpEffective })}</p>
          )}
          {status.mcp.error && <ErrorBox error={status.mcp.error} />}
        </>
      )}
      {error !== null && <ErrorBox error={error} />}
      {asked && notice && (
        <ConsentDialog
          key={notice.title}
          notice={notice}
          onAccept={() => accept(asked)}
          onClose={() => setAsked(null)}
        />
      )}
    </div>
  )
}
