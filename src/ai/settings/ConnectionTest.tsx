/*
 * Tries out the configured provider and shows whether it answered. The outcome is kept in the
 * shared aiConnection, which goes from nothing to testing and then to success or error. Each test
 * writes it twice, and the second write counts only while the first is still in place. An outcome
 * that carries help for Ollama also brings up the hints on its setup.
 */
import { Check, LoaderCircle, X } from 'lucide-react'
import { secretsSealed, useFeatureContext } from '../../core'
import { isDesktopShell } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { OutsideLink } from '../../ui/OutsideLink'
import { useTranslation } from '../../ui/useTranslation'
import { testAiConnection } from '../providers/callAi'
import type { AiConnection } from '../useAiConfig'
import { isElsewhere } from './ownServer'

/** What was found holds until provider, address or key change, also when the settings were closed meanwhile. */
export function ConnectionTest() {
  const { t } = useTranslation()
  const { aiConfigNow, aiConnection, setAiConnection } = useFeatureContext()
  const isTesting = aiConnection?.status === 'testing'
  // Check also stands on the button before the first test, when there is no status yet.
  const Icon = isTesting ? LoaderCircle : aiConnection?.status === 'error' ? X : Check

  async function test() {
    // The button is merely marked as disabled and still takes clicks, so a second test has to be
    // stopped here.
    if (isTesting) return
    const running: AiConnection = { status: 'testing' }
    setAiConnection(running)
    // The config is read only after this wait, so the test runs with provider, address and key as
    // they are then, not as they were at the click.
    await secretsSealed()
    const { success, message, ollamaHelp } = await testAiConnection(aiConfigNow())
    const found: AiConnection = { status: success ? 'success' : 'error', message, ollamaHelp }
    // Compared by identity, as `running` is this test's own object. If the state was cleared or
    // replaced during the wait, `latest` is something else, and the late result is dropped instead
    // of being shown for settings that it wasn't found with.
    setAiConnection(latest => (latest === running ? found : latest))
  }
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center gap-3">
        {/* Not `disabled`: that would take the focus away from whoever waits. */}
        <Button aria-disabled={isTesting} onClick={test}>
          <Icon size={18} className={isTesting ? 'motion-safe:animate-spin' : ''} />
          {t(isTesting ? 'settings.aiTesting' : 'settings.aiTestConnection')}
        </Button>
        <p role="status" className="text-green">
          {aiConnection?.status === 'success' && t('settings.aiConnected')}
        </p>
      </div>
      {aiConnection?.status === 'error' && (
        <div role="alert" className="text-red wrap-anywhere">
          {aiConnection.ollamaHelp ?? aiConnection.message}
        </div>
      )}
      {aiConnection?.ollamaHelp && <OllamaHelp />}
    </div>
  )
}

const setupGuide = 'https://docs.ollama.com/faq#how-do-i-configure-ollama-server'

/** Ollama answers only pages that it was told of. */
function OllamaHelp() {
  const { t } = useTranslation()
  const { baseUrl } = useFeatureContext().aiConfig
  return (
    <div className="grid gap-2 rounded-md bg-well p-3 text-sm">
      <ul className="grid list-disc gap-1 pl-5">
        <li>{t('settings.aiOllamaRunning')}</li>
        <li>{t('settings.aiOllamaCors')}</li>
        <li>
          {t('settings.aiOllamaSetEnv')}{' '}
          <code className="wrap-anywhere">OLLAMA_ORIGINS={isDesktopShell() ? '*' : location.origin}</code>
        </li>
        {isElsewhere(baseUrl) && (
          <li>
            {t('settings.aiOllamaOtherMachine')} <code>OLLAMA_HOST=0.0.0.0</code>
          </li>
        )}
      </ul>
      <p>
        <OutsideLink href={setupGuide}>{t('settings.aiOllamaSetupGuide')}</OutsideLink>
      </p>
    </div>
  )
}
