/*
 * Tests the connection to a server and shows the outcome, next to a button that starts a sync with
 * the stored settings. `ConnectionTest` reads the sync context, `ConnectionCheck` turns a config
 * and a provider into an address and a test, and `ServerCheck` runs that test and keeps its
 * result. Where the test ends at an address that needs permission, `TestOutcome` offers to ask for
 * it, and a granted request leads straight into another test.
 */
import type { ParseKeys } from 'i18next'
import { type ReactNode, useState } from 'react'
import { useSyncContext } from '../../core'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import type { CloudSyncConfig } from '../webdav/providers'
import { isBusy } from './cloudSyncMark'
import {
  canRequestConsent,
  type LoopbackWarning,
  providerServerUrl,
  requestPrivateAddressConsent,
  type ServerTest,
  type TestedProvider,
  testSyncProviderConnection,
} from './connectionChecks'
import type { CloudSyncDraft } from './emptyDraft'
import { isConnectable, providerOf } from './syncDraft'
import { useSpokenSync } from './useSpokenSync'

interface ConnectionTestProps {
  config: CloudSyncConfig
  /** What was found holds until something is changed. */
  changes: CloudSyncDraft['changes']
  /** The user has answered the shell. */
  onConsent(): void
}

const texts = {
  test: 'settings.aiTestConnection',
  testing: 'settings.aiTesting',
  success: 'sync.form.connectionSuccess',
} as const

/** Buttons that ask whether the server answers, and that begin a round at once. */
export function ConnectionTest({ config, changes, onConsent }: ConnectionTestProps) {
  const { t } = useTranslation()
  const {
    cloudSyncConfig: stored,
    cloudSyncNow,
    cloudSyncStatus,
    cloudSyncError,
    cloudSyncLastSynced,
  } = useSyncContext()
  const syncNow = useSpokenSync(cloudSyncNow, cloudSyncError, cloudSyncLastSynced)
  // Only sets `aria-disabled` and the label. The button is really disabled just while no enabled
  // config is stored, because a round works with what is stored and not with the draft.
  const isSyncing = isBusy(cloudSyncStatus)
  const isReady = isConnectable(config)
  return (
    <>
      <ConnectionCheck
        config={config}
        provider={providerOf(config)}
        changes={changes}
        isReady={isReady}
        texts={texts}
        onConsent={onConsent}
      >
        <Button
          disabled={!stored?.enabled}
          aria-disabled={isSyncing}
          title={t(stored?.enabled ? 'sync.form.syncNowTitle' : 'sync.form.syncNowDisabledTitle')}
          onClick={syncNow}
        >
          {t(isSyncing ? 'common.syncing' : 'common.syncNow')}
        </Button>
      </ConnectionCheck>
      {isReady && !stored?.enabled && <p className="text-sm text-soft">{t('sync.form.beginsOnSave')}</p>}
    </>
  )
}

/**
 * The three omitted props are derived from `config` and `provider`, so callers can't pass an
 * address that differs from the tested one.
 */
interface ConnectionCheckProps extends Omit<ServerCheckProps, 'address' | 'warning' | 'test'> {
  config: CloudSyncConfig
  provider: TestedProvider
}

export const ConnectionCheck = ({ config, provider, ...others }: ConnectionCheckProps) => (
  <ServerCheck
    address={providerServerUrl(provider, config)}
    warning="sync.form.privateConsentWarningLoopbackServer"
    test={() => testSyncProviderConnection(config, provider)}
    {...others}
  />
)

interface ServerCheckProps {
  /**
   * The address for which permission is asked; the test itself doesn't receive it.
   */
  address: string
  warning: LoopbackWarning
  test(): Promise<ServerTest>
  /** What was found holds for as long as this is the same. */
  changes: unknown
  /** Whether the server can be asked. */
  isReady: boolean
  texts: Record<'test' | 'testing' | 'success', ParseKeys>
  onConsent?(): void
  /** What else can be done with the server. */
  children?: ReactNode
}

/** Asks the server whether it answers. One in a private network may need the user's word first. */
export function ServerCheck({
  address,
  warning,
  test,
  changes,
  isReady,
  texts,
  onConsent,
  children,
}: ServerCheckProps) {
  const { t } = useTranslation()
  // `of` holds the `changes` value that the result belongs to, compared by identity when
  // rendering. In the settings form a changed connection field makes a new `changes` object and
  // hides the result, while typing a passphrase keeps the same object and the result stays.
  const [found, setFound] = useState<{ of: unknown; test: ServerTest } | null>(null)
  const [isTesting, setTesting] = useState(false)
  // `changes` is the value from the render in which the test was started. If the user edits a
  // field while the test runs, the late result is filed under the old value and not shown.
  const show = (test: ServerTest) => setFound({ of: changes, test })

  async function check() {
    // The old result goes first, so that it can't be read as the answer to the running test.
    setFound(null)
    setTesting(true)
    show(await test())
    setTesting(false)
  }

  async function allow() {
    setTesting(true)
    const refusal = await requestPrivateAddressConsent(address, warning, t)
    setTesting(false)
    // Called after a refusal as well as after a grant, and before the new test begins.
    onConsent?.()
    // Null means that permission was given. Any string is a refusal: one with text is shown as it
    // is, and an empty one falls back to the general message.
    if (refusal === null) await check()
    else show({ success: false, error: refusal || t('sync.form.privateAddressGrantFailed') })
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap gap-3">
        <Button disabled={!isReady} aria-disabled={isTesting} onClick={check}>
          {t(isTesting ? texts.testing : texts.test)}
        </Button>
        {children}
      </div>
      {found && found.of === changes && (
        <TestOutcome test={found.test} success={t(texts.success)} isTesting={isTesting} onAllow={allow} />
      )}
    </div>
  )
}

interface TestOutcomeProps {
  test: ServerTest
  success: string
  isTesting: boolean
  onAllow(): void
}

/**
 * Tells the three kinds of result apart by elimination: success, then a result with an `error`,
 * and what is left is an address that was held back. The order matters, because `canGrant` and
 * `origin` can only be read once the first two are ruled out.
 */
function TestOutcome({ test, success, isTesting, onAllow }: TestOutcomeProps) {
  const { t } = useTranslation()
  if (test.success) {
    return (
      <p role="status" className="text-green">
        {test.message ?? success}
      </p>
    )
  }
  if ('error' in test) {
    return (
      <p role="alert" className="text-red wrap-anywhere">
        {test.error}
      </p>
    )
  }
  const { canGrant, origin } = test
  // `canGrant` picks the message, but the button also needs `canRequestConsent()`. Without that,
  // the user reads that permission is needed and gets no button.
  const refusal = canGrant ? 'sync.form.privateAddressNeedsPermission' : 'sync.form.reservedAddressRefused'
  return (
    <div className="grid justify-items-start gap-2">
      <p role="alert" className="text-red wrap-anywhere">
        {t(refusal, { origin })}
      </p>
      {canGrant && canRequestConsent() && (
        <>
          <Button aria-disabled={isTesting} onClick={onAllow}>
            {t('sync.form.vaultAllowPrivateAddress')}
          </Button>
          <p className="text-sm text-soft">{t('sync.form.vaultAllowPrivateAddressHint')}</p>
        </>
      )}
    </div>
  )
}
