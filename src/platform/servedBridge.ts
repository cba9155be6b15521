import {
  askAssistantServer,
  assistantSecretsKey,
  type BridgeCommand,
  type BridgeNews,
  type McpRequest,
  readAssistantSecrets,
  type TransitionReply,
  unheardAnswersKey,
} from './assistantServer'
import type {
  ClaudeSetupAnswer,
  LocalBridge,
  LocalIntegrationsAction,
  LocalIntegrationsSnapshot,
  McpJournal,
  McpUndoAnswer,
  TransitionAnswer,
} from './bridges'
import { observeText, readText, writeText } from './localStore'
import { underLock } from './locks'
import { runAfter } from './pageTime'
import { seal } from './secrets'
import { messageOf } from './shellAnswers'

// The shell's part, played by the program that serves the page. It can't call the page: one window of the browser keeps a
// line to it open and tells the others what it hears, since a browser opens few lines to one address.

const retryMs = 3000
const keptAnswers = 50
const gone = 'The program that serves the planner does not answer. Start it again with npm run start:mcp'

function createListeners<Value>() {
  const listeners = new Set<(value: Value) => void>()
  return {
    count: () => listeners.size,
    tell: (value: Value) => {
      for (const listener of listeners) listener(value)
    },
    subscribe(listener: (value: Value) => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}

interface Answer {
  id?: unknown
  /** How to take the change back. */
  undo?: unknown
}

function unheardAnswers(): Answer[] {
  try {
    return JSON.parse(readText(unheardAnswersKey) ?? '[]')
  } catch {
    return []
  }
}

function keepUnheard(answers: Answer[]) {
  try {
    writeText(unheardAnswersKey, JSON.stringify(answers))
  } catch {
    // Without room for them, only this window can repeat them.
  }
}

/** The text lines of an answer, as they come. */
async function* linesOf(answer: Response): AsyncGenerator<string> {
  const reader = answer.body?.pipeThrough(new TextDecoderStream()).getReader()
  let text = ''
  for (;;) {
    const piece = await reader?.read()
    if (!piece || piece.done) return
    const lines = (text + piece.value).split('\n')
    text = lines.pop() ?? ''
    yield* lines
  }
}

export function createServedBridge(path: string, platform?: string): Partial<LocalBridge> {
  const statuses = createListeners<LocalIntegrationsSnapshot>()
  const journals = createListeners<McpJournal>()
  const requests = createListeners<McpRequest>()
  const otherWindows = new BroadcastChannel(path)
  let lastSnapshot: LocalIntegrationsSnapshot | undefined
  /** By request; null while it is being worked on. Whoever has lost an answer gets the same again. */
  const answers = new Map<unknown, Answer | null>()

  const ask = <Answer>(command: BridgeCommand) => askAssistantServer<Answer>(path, command)
  const orRefusal = <Answer>(answer: Promise<Answer>) =>
    answer.catch(error => ({ ok: false as const, error: messageOf(error) }))

  /** The program keeps no token, only what it takes to know it again. */
  async function withToken(snapshot: LocalIntegrationsSnapshot): Promise<LocalIntegrationsSnapshot> {
    const { config } = snapshot
    const token = snapshot.gates.bound ? ((await readAssistantSecrets())?.token ?? '') : ''
    return { ...snapshot, config: { ...config, mcp: { ...config.mcp, token } } }
  }

  async function hear({ snapshot, journal }: BridgeNews) {
    if (snapshot) {
      lastSnapshot = snapshot
      statuses.tell(await withToken(snapshot))
    }
    if (journal) journals.tell(journal)
  }
  otherWindows.onmessage = ({ data }: MessageEvent<BridgeNews>) => hear(data)

  async function hearAndTell(news: BridgeNews) {
    otherWindows.postMessage(news)
    await hear(news)
  }

  async function send(answer: Answer) {
    try {
      await ask({ type: 'answer', answer })
      if (answer.undo) keepUnheard(unheardAnswers().filter(({ id }) => id !== answer.id))
    } catch (error) {
      console.error(error)
    }
  }

  async function take(id: string) {
    const answer = answers.get(id)
    if (answer) return send(answer)
    // While the planner is being opened or left, nobody is here to answer.
    if (answer === null || requests.count() === 0) return
    answers.set(id, null)
    const { request } = await ask<{ request: McpRequest | null }>({ type: 'take', id }).catch(() => ({ request: null }))
    if (request && requests.count() > 0) requests.tell(request)
    else answers.delete(id)
  }

  /** Until the line is cut. Answers when to try again: at once with new secrets, soon, or only with other ones. */
  async function listen(): Promise<'now' | 'soon' | 'later'> {
    const cut = new AbortController()
    const endWatch = observeText(assistantSecretsKey, () => cut.abort())
    try {
      const secrets = await readAssistantSecrets()
      const headers = { 'X-Requested-With': 'planner', 'X-Bridge-Key': secrets?.key ?? '' }
      const answer = secrets && (await fetch(path, { cache: 'no-store', headers, signal: cut.signal }))
      if (!answer?.ok) {
        // The account has left, or another browser's plans are asked now.
        if (lastSnapshot?.gates.bound) await hearAndTell(await ask<BridgeNews>({ type: 'get' }))
        return cut.signal.aborted ? 'now' : 'later'
      }
      for await (const line of linesOf(answer)) {
        const news: BridgeNews = JSON.parse(line)
        if (news.request) take(news.request)
        else await hearAndTell(news)
      }
    } catch {
      if (cut.signal.aborted) return 'now'
      const status = { mcp: { running: false, error: gone, writesAutoDisabled: false } }
      if (lastSnapshot?.gates.bound) await hearAndTell({ snapshot: { ...lastSnapshot, status } })
    } finally {
      endWatch()
    }
    return 'soon'
  }

  const nextChance = (when: 'now' | 'soon' | 'later') =>
    new Promise<void>(resolve => {
      if (when === 'now') return resolve()
      const ends = [observeText(assistantSecretsKey, go)]
      if (when === 'soon') ends.push(runAfter(go, retryMs))
      function go() {
        for (const end of ends) end()
        resolve()
      }
    })

  let isListening = false
  function keepLine() {
    if (isListening) return
    isListening = true
    underLock(path, async () => {
      for (const answer of unheardAnswers()) {
        answers.set(answer.id, answer)
        send(answer)
      }
      for (;;) await nextChance(await listen())
    })
  }

  async function transition(action: LocalIntegrationsAction): Promise<TransitionAnswer> {
    const { secrets, ...answer } = await ask<TransitionReply>({ type: 'transition', action })
    if (secrets) {
      const text = JSON.stringify({ ...(await readAssistantSecrets()), ...secrets })
      writeText(assistantSecretsKey, await seal(text))
    }
    return answer.ok ? { ok: true, snapshot: await withToken(answer.snapshot) } : answer
  }

  return {
    platform,
    onMcpRequest(listener) {
      keepLine()
      return requests.subscribe(listener)
    },
    mcpRespond(answer: Answer) {
      // A page that is left now takes along what it sends, and the change would be missing in the journal.
      if (answer.undo) keepUnheard([...unheardAnswers(), answer])
      answers.set(answer.id, answer)
      for (const old of answers.keys()) if (answers.size > keptAnswers) answers.delete(old)
      send(answer)
    },
    localIntegrations: {
      async get() {
        const { snapshot = lastSnapshot } = await ask<BridgeNews>({ type: 'get' }).catch(() => ({}) as BridgeNews)
        if (!snapshot) throw new Error(gone)
        return withToken(snapshot)
      },
      onStatus: statuses.subscribe,
      transition: action => orRefusal(transition(action)),
    },
    mcpJournal: {
      get: async () => (await ask<BridgeNews>({ type: 'get' })).journal ?? null,
      onChanged: journals.subscribe,
      undoAll: () => orRefusal(ask<McpUndoAnswer>({ type: 'undo' })),
      undoTask: groupKey => orRefusal(ask<McpUndoAnswer>({ type: 'undo', groupKey })),
    },
    async mcpSetupClaudeDesktop() {
      const token = (await readAssistantSecrets())?.token ?? ''
      return ask<ClaudeSetupAnswer>({ type: 'set-up-claude', token })
    },
  }
}
