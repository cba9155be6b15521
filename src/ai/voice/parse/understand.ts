/*
 * Turns a sentence into new tasks and edits of known ones. It asks the model if the settings allow
 * that; otherwise, or when the model fails, the planner's own parser reads the text and gives no
 * edits. The tasks and edits get their ids here, whichever way they came.
 */
import i18n from 'i18next'
import { toDateKey } from '../../../lib/civilDate'
import { type ListAccess, parseTaskFromText, type VisibilityTest } from '../../../tasks'
import type { AiConfig } from '../../aiConfig'
import { mayAskAi } from '../../useAiConfig'
import type { VoiceResult } from '../voiceTypes'

interface ParseInput extends Pick<ListAccess, 'listsNow'> {
  aiConfig: AiConfig
  isVisibleForUser: VisibilityTest
  /** Nothing is sent after it. */
  calledOff: AbortSignal
}

const withId = <Entry extends object>(entry: Entry) => ({ ...entry, id: crypto.randomUUID() })

const byOwnParser = (text: string): VoiceResult => ({ tasks: parseTaskFromText(text).map(withId), edits: [] })

/** Makes tasks and edits of a sentence. Without a model, or when it fails, the planner reads one task by itself. */
export async function understand(
  text: string,
  { aiConfig, listsNow, isVisibleForUser, calledOff }: ParseInput,
): Promise<VoiceResult> {
  if (!text.trim() || !mayAskAi(aiConfig, 'voiceTaskInput')) return byOwnParser(text)
  // A function, so that the lists can be read after the reply: tasks may have changed while the
  // model was thinking.
  const known = () => ({ ...listsNow(), today: toDateKey(new Date()), isVisibleForUser })
  try {
    // Imported inside the `try`: if the module can't be fetched, that ends in the own parser too.
    const { askModel } = await import('./askModel')
    const { tasks, edits } = await askModel({ text: text.trim(), known, calledOff }, aiConfig)
    return { tasks: tasks.map(withId), edits: edits.map(withId) }
  } catch (error) {
    // This code marks a reply of the wrong shape and gets a translated text. The message of
    // another error is passed on as it stands.
    const isOddReply = (error as { code?: unknown }).code === 'VOICE_PARSE_SHAPE'
    return { ...byOwnParser(text), error: isOddReply ? i18n.t('voice.aiUnexpectedShape') : (error as Error).message }
  }
}
