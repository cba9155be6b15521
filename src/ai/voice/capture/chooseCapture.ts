/*
 * Tries the ways of hearing somebody in a fixed order and hands back the first that is available,
 * without starting it.
 */
import { type AiConfig, isAiConfigured } from '../../aiConfig'
import { supportsTranscription } from '../../aiProviders'
import { mayAskAi } from '../../useAiConfig'
import { browserRecogniser, listenInBrowser } from './browserSpeech'
import type { StartCapture } from './capture'
import { canRecordInPage, recordInPage } from './pageRecorder'
import { canRecordOnPhone, recordOnPhone } from './phoneMicrophone'
import { hasShellSpeech, listenInShell } from './shellSpeech'

/** How to hear the user here; null where only typing is left. */
export function chooseCapture(config: AiConfig): StartCapture | null {
  const canTranscribe = mayAskAi(config, 'voiceTaskInput') && isAiConfigured(config) && supportsTranscription(config)
  // A recording needs a provider that can transcribe it. The phone's recorder goes before the
  // page's, but only where the page could record too.
  if (canTranscribe && canRecordInPage()) return canRecordOnPhone() ? recordOnPhone : recordInPage
  if (hasShellSpeech()) return listenInShell
  return browserRecogniser() ? listenInBrowser : null
}
