import type {
  LocalBridge,
  LocalIntegrationsAction,
  LocalIntegrationsSnapshot,
  McpJournal,
  TransitionAnswer,
} from './bridges'
import { readText } from './localStore'
import { askOwnRelay } from './ownRelay'
import { unseal } from './secrets'

// How the page speaks with the program that serves it and lets assistants in.

/** The key with which the page speaks to the program that serves it, and the assistants' token. Sealed. */
export const assistantSecretsKey = 'tolvane-assistant-secrets'

/** Answers with changes of which the program may not have heard. */
export const unheardAnswersKey = 'tolvane-assistant-unheard'

export interface AssistantSecrets {
  key: string
  token: string
}

export async function readAssistantSecrets(): Promise<AssistantSecrets | null> {
  try {
    return JSON.parse((await unseal(readText(assistantSecretsKey) ?? '')) || 'null')
  } catch {
    return null
  }
}

/** Fails with words for the user. */
export async function askAssistantServer<Answer>(
  path: string,
  command: BridgeCommand,
  secrets = readAssistantSecrets(),
): Promise<Answer> {
  const key = (await secrets)?.key
  const headers = { 'Content-Type': 'application/json', ...(key && { 'X-Bridge-Key': key }) }
  // Only a consent may need the password of the page's server.
  const relayKeys = command.type === 'transition' ? undefined : []
  const answer = await askOwnRelay(path, { method: 'POST', headers, body: JSON.stringify(command) }, relayKeys)
  if (!answer.ok) throw new Error(answer.headers.get('X-Relay-Refusal') ?? (await answer.text()))
  return answer.json()
}

export type McpRequest = Parameters<Parameters<LocalBridge['onMcpRequest']>[0]>[0]

/** What the page asks of the program. */
export type BridgeCommand =
  | { type: 'get' }
  | { type: 'transition'; action: LocalIntegrationsAction }
  | { type: 'undo'; groupKey?: string }
  | { type: 'set-up-claude'; token: string }
  /** A request is handed out only now: nobody waits any more for one that a sleeping page finds later. */
  | { type: 'take'; id: string }
  | { type: 'answer'; answer: object }
  /** Voids the secrets. */
  | { type: 'forget' }

/** What it tells over the line, one record a text line. */
export interface BridgeNews {
  snapshot?: LocalIntegrationsSnapshot
  journal?: McpJournal
  /** The id of one that waits. */
  request?: string
}

export type TransitionReply = TransitionAnswer & { secrets?: Partial<AssistantSecrets> }
