/*
 * Offers a button that has the desktop shell enter the planner in the setup of Claude Desktop, and
 * tells the outcome below it. `ClaudeSetup` calls the shell and keeps its answer; `SetupResult`
 * turns that answer into texts, with the path and an entry to copy by hand where the shell gives
 * them.
 */
import type { ParseKeys } from 'i18next'
import { useState } from 'react'
import type { ClaudeSetupAnswer } from '../../platform/bridges'
import { projectPages } from '../../platform/projectPages'
import { messageOf } from '../../platform/shellAnswers'
import { Button } from '../../ui/Button'
import { OutsideLink } from '../../ui/OutsideLink'
import { useTranslation } from '../../ui/useTranslation'
import { useLocalBridge } from '../useLocalBridge'

const bridgeCommand = 'node scripts/mcpBridge.mjs'

/**
 * Keyed by the reason in the shell's answer. A reason not listed here gets the text about a failed
 * write.
 */
const failures: Record<string, ParseKeys> = {
  unparseable: 'settings.mcpSetupUnparseable',
  bridge_missing: 'settings.mcpSetupBridgeMissing',
  unavailable: 'settings.mcpSetupUnavailable',
}

/** Adds the planner to the programs that Claude Desktop starts. There is none for other systems. */
export function ClaudeSetup() {
  const { t } = useTranslation()
  const api = useLocalBridge()
  const [isRunning, setRunning] = useState(false)
  const [answer, setAnswer] = useState<ClaudeSetupAnswer | null>(null)
  // Stands after the hooks, because React needs them called in the same order at each render. An
  // unknown platform becomes '' and so shows nothing.
  if (!api?.mcpSetupClaudeDesktop || !['darwin', 'win32'].includes(api.platform ?? '')) return null

  async function setUp() {
    setRunning(true)
    // Empties the status region first, so the result of an earlier attempt doesn't stand beside a
    // running one.
    setAnswer(null)
    // Turns a rejected call into an ordinary failed answer, so that `setRunning(false)` is still
    // reached.
    const failed = (error: unknown) => ({ ok: false as const, reason: 'unavailable', error: messageOf(error) })
    setAnswer((await api?.mcpSetupClaudeDesktop?.().catch(failed)) ?? null)
    setRunning(false)
  }

  return (
    <div className="grid grid-cols-1 gap-2">
      <Button
        className="justify-self-start"
        title={t('settings.mcpSetupClaudeTitle')}
        aria-disabled={isRunning}
        onClick={setUp}
      >
        {t(isRunning ? 'settings.mcpSettingUp' : 'settings.mcpSetupClaude')}
      </Button>
      <div role="status" className="grid grid-cols-1 gap-2 text-sm empty:hidden">
        {answer && <SetupResult answer={answer} />}
      </div>
    </div>
  )
}

function SetupResult({ answer }: { answer: ClaudeSetupAnswer }) {
  const { t } = useTranslation()
  if (answer.ok) {
    // Up to three sentences in a row: for a file that was created with a backup they are created,
    // backup, restart; without a backup path the middle one drops out.
    const texts: ParseKeys[] = [
      answer.action === 'created' ? 'settings.mcpSetupCreated' : 'settings.mcpSetupAdded',
      ...(answer.backupPath ? (['settings.mcpSetupBackup'] as const) : []),
      'settings.mcpSetupRestart',
    ]
    return <p className="text-green">{texts.map(text => t(text)).join(' ')}</p>
  }
  // A missing reason becomes '', which `failures` doesn't list, so the general text is shown.
  const { reason = '', path, manualEntry } = answer
  return (
    <>
      <p className="text-red">
        {t(failures[reason] ?? 'settings.mcpSetupWriteFailed', { command: bridgeCommand })}{' '}
        {reason === 'bridge_missing' && projectPages.assistantSetup && (
          <OutsideLink href={projectPages.assistantSetup}>{t('settings.mcpSetupGuideLink')}</OutsideLink>
        )}
      </p>
      {path && <p className="wrap-anywhere text-soft">{path}</p>}
      {manualEntry && (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: keys have to reach what lies beyond its edge
        <pre tabIndex={0} className="overflow-x-auto rounded-md bg-well p-3 font-mono text-xs/5 select-all">
          {manualEntry}
        </pre>
      )}
    </>
  )
}
