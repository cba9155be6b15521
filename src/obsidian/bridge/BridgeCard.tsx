/*
 * Shows how the vault's plugin is doing and lets the user pair it. The form collects a device
 * token, the card opens the vault and starts a pairing with it, and the code that comes back takes
 * the place of the form until it is cancelled or the status names another pairing. When access to
 * the vault is lost, a message replaces all of this.
 */
import { LoaderCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useFeatureContext, useSyncContext } from '../../core'
import { getVaultConnection } from '../../syncServer'
import { Button } from '../../ui/Button'
import { CopyButton } from '../../ui/CopyButton'
import { TextField } from '../../ui/TextField'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'
import { BridgeFleetStatus } from './BridgeFleetStatus'
import { BridgeStateLines } from './BridgeStateLines'
import { useBridgeStatus } from './useBridgeStatus'

function PairingCode({ code, onCancel }: { code: string; onCancel(): void }) {
  const { t } = useTranslation()
  return (
    <div className="grid grid-cols-1 justify-items-start gap-2">
      <p className="flex items-center gap-2 rounded-md border bg-surface pl-4">
        <output className="font-mono text-lg tracking-widest select-all">{code}</output>
        <CopyButton label={t('settings.obsidianBridgeCopyCode')} text={code} />
      </p>
      <p>{t('settings.obsidianBridgeCodeHint')}</p>
      <Button onClick={onCancel}>{t('settings.obsidianBridgeCancel')}</Button>
    </div>
  )
}

interface PairingFormProps {
  /** Fails with what the user can do about it. */
  onStart(deviceToken: string): Promise<void>
}

/**
 * Token, failure and progress live in this form alone, so they are gone once the card shows the
 * code instead. A form that comes back begins with the stored token again.
 */
function PairingForm({ onStart }: PairingFormProps) {
  const { t } = useTranslation()
  const [token, setToken] = useState('')
  const [failure, setFailure] = useState<string | null>(null)
  const [isStarting, setStarting] = useState(false)
  // Runs once, on mounting. The connection is read asynchronously, so the updater looks at what is
  // in the field by then: a token typed in the meantime stays, and only an empty field gets the
  // stored one.
  useEffect(() => {
    getVaultConnection().then(connection => setToken(typed => typed || (connection?.vaultToken ?? '')))
  }, [])
  async function start() {
    setFailure(null)
    setStarting(true)
    try {
      await onStart(token)
    } catch (error) {
      // Only a failure clears the progress. After a success the card normally swaps this form for
      // the code, which unmounts it.
      setFailure((error as Error).message)
      setStarting(false)
    }
  }
  return (
    <div className="grid grid-cols-1 justify-items-start gap-2">
      <p>{t('settings.obsidianBridgeHint')}</p>
      <TextField
        type="password"
        autoComplete="off"
        label={t('settings.obsidianBridgeToken')}
        hint={t('settings.obsidianBridgeTokenHint')}
        value={token}
        onChange={event => setToken(event.target.value)}
      />
      <Button aria-disabled={isStarting} onClick={start}>
        {isStarting && <LoaderCircle size={18} className="motion-safe:animate-spin" />}
        {t('settings.obsidianBridgeStart')}
      </Button>
      {failure && (
        <p role="alert" className="text-red">
          {failure}
        </p>
      )}
    </div>
  )
}

/** The vault's plugin: how it is, and how it is paired with this planner. */
export function ObsidianBridgeCard() {
  const { t } = useTranslation()
  const { openVault, obsidianVaultAccess } = useSyncContext()
  const { multiUserEnabled, meUserSyncId } = useFeatureContext()
  const bridge = useBridgeStatus()
  /** With the plugin's pairing when it was made: another one means that the code was typed. */
  const [offer, setOffer] = useState<{ code: string; generation: string | null } | null>(null)
  const generation = bridge?.generation ?? null
  // An offer made under generation "a" stands while the status says "a" and ends when it says "b".
  // One made without a pairing holds null and ends with the first generation to appear. A status
  // without a generation doesn't end an offer.
  const isOffered = offer !== null && (generation === null || offer.generation === generation)

  async function start(deviceToken: string) {
    const vault = await openVault()
    // `generation` is that of the render in which the button was pressed, so a pairing completed
    // while the vault was being opened still differs from it. The user's id goes along only in
    // multi-user mode.
    setOffer({ code: await vault.startPairing(deviceToken, multiUserEnabled ? meUserSyncId : null), generation })
  }
  async function cancel() {
    // Comes first, so that the form is back at once, however long it takes to open the vault and
    // cancel there.
    setOffer(null)
    await (await openVault()).cancelPairing()
  }
  return (
    <section className="grid grid-cols-1 gap-3 rounded-md bg-well p-4 text-sm" {...useKeptFocus('h3')}>
      <h3 tabIndex={-1} className="text-base font-medium outline-none">
        {t('settings.obsidianBridgeTitle')}
      </h3>
      {obsidianVaultAccess === 'lost' ? (
        <p className="text-red">{t('settings.obsidianBridgeVaultUnreachable')}</p>
      ) : (
        <>
          <div className="grid gap-1">{bridge && <BridgeStateLines {...bridge} />}</div>
          {bridge && <BridgeFleetStatus {...bridge} />}
          {isOffered ? <PairingCode code={offer.code} onCancel={cancel} /> : <PairingForm onStart={start} />}
        </>
      )}
    </section>
  )
}
