/*
 * Answers HTTP requests on a free local port in the wire formats of four services, and can put
 * itself between a browser context and the public hosts. A request is given a format by its path
 * and header names, then ends as a refusal, a preflight, a list of models or a question. A
 * question goes into `asked` and is answered by the first entry of `next`, or by `state.answer`
 * once that queue is empty. These objects are shared with the caller, who may change them between
 * requests. `silence` leaves a request open until `speak` is called, and `close` ends what is
 * still open.
 */
import { once } from 'node:events'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import type { BrowserContext, Request } from '@playwright/test'

// A stand-in for all providers of AI: each is answered in its own format, and a browser's preflight by its own rule.

type End = 'limit' | 'refusal' | 'error'

/** What a model answers, or how it fails to. */
export type AiAnswer =
  | string
  | {
      /** Before the text. */
      thought?: string
      text: string
      /** Cut off at its limit, refused, or broken off by an error. */
      end?: End
    }
  | {
      status: number
      message?: string
      retryAfter?: number
      /** The answer's own status says that all is well. */
      isHidden?: boolean
    }
  /** No JSON, a line that breaks in the middle, and no word at all. */
  | 'no JSON'
  | 'cut line'
  | 'silence'

type Service = 'openai' | 'anthropic' | 'gemini' | 'ollama'

/**
 * Kept for questions and recordings alone: preflights, lists of models and requests turned away by
 * `mayAsk` leave no entry.
 */
export interface AskedOfAi {
  service: Service
  path: string
  headers: IncomingMessage['headers']
  model: string
  system: string
  user: string
  /** To be transcribed. */
  recording?: File
}

// biome-ignore lint/suspicious/noExplicitAny: bodies of four formats, read by those alone who know theirs
type Body = any

interface Format {
  /** The headers that a page may send. */
  allowed: string[]
  isQuestion(path: string): boolean
  read(body: Body, path: string): Pick<AskedOfAi, 'model' | 'system' | 'user' | 'recording'>
  say(answer: { thought?: string; text: string; end?: End }): object
  fail(status: number, message: string): object
  models(ids: string[], query: URLSearchParams): object
}

/**
 * Relies on the order of the messages, system first and user second; later ones are not looked at.
 */
const messagesOf = ({ model, messages }: Body) => ({
  model,
  system: messages[0].content,
  user: messages[1].content,
})
/**
 * For a format without a field for thoughts: they precede the text between think tags, and an
 * empty thought adds nothing.
 */
const aloud = (thought: string | undefined, text: string) => (thought ? `<think>${thought}</think>\n${text}` : text)

const formats: Record<Service, Format> = {
  openai: {
    allowed: ['authorization', 'content-type', 'http-referer'],
    isQuestion: path => path.endsWith('/chat/completions'),
    read: messagesOf,
    // A refusal moves the text out of `content`, drops the thought and still finishes with `stop`.
    // An error keeps the text and puts its report inside the choice, so the HTTP status stays 200.
    say: ({ thought, text, end }) => ({
      id: 'chatcmpl-1',
      object: 'chat.completion',
      created: 1,
      model: 'stand-in',
      choices: [
        {
          index: 0,
          message:
            end === 'refusal'
              ? { role: 'assistant', content: null, refusal: text }
              : { role: 'assistant', content: aloud(thought, text), refusal: null },
          finish_reason: end === 'limit' ? 'length' : end === 'error' ? 'error' : 'stop',
          ...(end === 'error' && { error: { code: 502, message: 'Provider disconnected' } }),
        },
      ],
    }),
    fail: (status, message) => ({ error: { message, type: `error_${status}`, param: null, code: status } }),
    models: ids => ({
      object: 'list',
      data: ids.map(id => ({ id, object: 'model', created: 1, owned_by: 'stand-in' })),
    }),
  },
  anthropic: {
    allowed: ['x-api-key', 'anthropic-version', 'anthropic-dangerous-direct-browser-access', 'content-type'],
    isQuestion: path => path.endsWith('/messages'),
    read: ({ model, system, messages }) => ({ model, system, user: messages[0].content }),
    say: ({ thought, text, end }) => ({
      id: 'msg_1',
      type: 'message',
      role: 'assistant',
      model: 'stand-in',
      content: [...(thought ? [{ type: 'thinking', thinking: thought, signature: '' }] : []), { type: 'text', text }],
      stop_reason: end === 'limit' ? 'max_tokens' : (end ?? 'end_turn'),
      stop_sequence: null,
      usage: { input_tokens: 1, output_tokens: 1 },
    }),
    fail: (status, message) => ({ type: 'error', error: { type: `error_${status}`, message } }),
    /** One by one, so that all pages have to be asked for. */
    models(ids, query) {
      // An id that is not in the list gives -1 + 1 = 0, the first page. With `small` and `large`,
      // asking after `small` gives index 1: `large`, and `has_more` is false as 1 < 1 fails.
      // Asking after `large` gives index 2 and an empty page.
      const index = ids.indexOf(query.get('after_id') ?? '') + 1
      const id = ids[index] ?? ''
      const data = id ? [{ type: 'model', id, display_name: id, created_at: '2026-01-01T00:00:00Z' }] : []
      return { data, has_more: index < ids.length - 1, first_id: id, last_id: id }
    },
  },
  gemini: {
    allowed: ['x-goog-api-key', 'content-type'],
    isQuestion: path => path.endsWith(':generateContent'),
    /** A recording comes as a part of the question. */
    read({ systemInstruction, contents }, path) {
      // The text is taken from the last part. If it is the sole part, first and last are the same
      // one, `inlineData` is undefined and no recording is added.
      const { inlineData } = contents[0].parts[0]
      return {
        model: /models\/(.+):/.exec(path)?.[1] ?? '',
        system: systemInstruction?.parts[0].text ?? '',
        user: contents[0].parts.at(-1).text,
        ...(inlineData && {
          recording: new File([Buffer.from(inlineData.data, 'base64')], '', { type: inlineData.mimeType }),
        }),
      }
    },
    say: ({ thought, text, end }) => ({
      candidates: [
        {
          content: { role: 'model', parts: [...(thought ? [{ text: thought, thought: true }] : []), { text }] },
          finishReason: end === 'limit' ? 'MAX_TOKENS' : end === 'refusal' ? 'SAFETY' : 'STOP',
          index: 0,
        },
      ],
    }),
    fail: (code, message) => ({ error: { code, message, status: 'FAILED' } }),
    models: ids => ({
      models: ids.map(id => ({
        name: `models/${id}`,
        displayName: id,
        supportedGenerationMethods: ['generateContent'],
      })),
    }),
  },
  ollama: {
    allowed: ['content-type'],
    isQuestion: path => path === '/api/chat',
    read: messagesOf,
    // Just the limit has a mark of its own; a refusal and an error end with `stop` like a whole
    // answer.
    say: ({ thought, text, end }) => ({
      model: 'stand-in',
      created_at: '2026-01-01T00:00:00Z',
      message: { role: 'assistant', content: text, ...(thought && { thinking: thought }) },
      done: true,
      done_reason: end === 'limit' ? 'length' : 'stop',
    }),
    fail: (_, error) => ({ error }),
    models: ids => ({ models: ids.map(name => ({ name, model: name, size: 1 })) }),
  },
}

/**
 * The path decides first. `/v1/models` is the same for two services, so the name of the key header
 * has to tell them apart; names must come in lower case.
 */
function serviceOf(path: string, headerNames: string[]): Service {
  if (path.startsWith('/v1beta/')) return 'gemini'
  if (path === '/api/chat' || path === '/api/tags') return 'ollama'
  return headerNames.includes('x-api-key') ? 'anthropic' : 'openai'
}

/** What OpenAI and whoever speaks like it are sent to be transcribed. */
async function readRecording(sent: Uint8Array, type: string) {
  // The boundary between the form's parts is written in the content type, so the header has to
  // come along for `formData` to find them.
  const form = await new Response(new Uint8Array(sent), { headers: { 'Content-Type': type } }).formData()
  return { model: String(form.get('model')), system: '', user: '', recording: form.get('file') as File }
}

const providerHosts = ['api.openai.com', 'api.anthropic.com', 'generativelanguage.googleapis.com', 'openrouter.ai']

/** For a browser that is given, it stands for the public providers, too. */
export async function startAiServer(context?: BrowserContext) {
  const asked: AskedOfAi[] = []
  const next: AiAnswer[] = []
  const held: ((answer: AiAnswer) => void)[] = []
  const state = {
    answer: (_: AskedOfAi): AiAnswer => 'Connection successful',
    models: ['small', 'large'],
    mayAsk: true,
  }

  const server = createServer(async (request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://ai')
    const isPreflight = request.method === 'OPTIONS'
    // A preflight does not carry the key header but announces its name, so the service is found
    // from this list.
    const wanted = request.headers['access-control-request-headers']?.toLowerCase().split(/, ?/) ?? []
    const format = formats[serviceOf(pathname, isPreflight ? wanted : Object.keys(request.headers))]
    // Comes before the CORS headers, so a page on another origin sees a failed request, not a
    // readable 403.
    if (!state.mayAsk) return void response.writeHead(403).end()
    response.setHeader('Access-Control-Allow-Origin', '*')
    // Without this, scripts of another origin cannot read `retry-after`.
    response.setHeader('Access-Control-Expose-Headers', 'retry-after')
    if (isPreflight) {
      response.setHeader('Access-Control-Allow-Headers', format.allowed.join(', '))
      return void response.writeHead(204).end()
    }
    const json = (body: object, status = 200) =>
      response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body))
    const isRecording = pathname.endsWith('/audio/transcriptions')
    if (!isRecording && !format.isQuestion(pathname)) return void json(format.models(state.models, searchParams))

    const body = Buffer.concat(await request.toArray())
    const question: AskedOfAi = {
      service: serviceOf(pathname, Object.keys(request.headers)),
      path: pathname,
      headers: request.headers,
      ...(isRecording
        ? await readRecording(body, request.headers['content-type'] ?? '')
        : format.read(JSON.parse(body.toString()), pathname)),
    }
    asked.push(question)
    send(next.shift() ?? state.answer(question))

    function send(answer: AiAnswer) {
      // Special words are compared before the checks for plain text, since they are strings, too.
      // `speak('silence')` holds the request once more.
      if (answer === 'silence') return void held.push(send)
      if (answer === 'no JSON') return void response.end('<h1>Bad gateway</h1>')
      // Promises 1000 bytes, sends 13 and breaks the connection 20 ms later, which leaves the
      // first bytes time to go out.
      if (answer === 'cut line') {
        response.writeHead(200, { 'Content-Length': 1000 }).write('{"choices": [')
        return void setTimeout(() => response.destroy(), 20)
      }
      if (typeof answer === 'string' && isRecording) return void json({ text: answer })
      if (typeof answer === 'string') return void json(format.say({ text: answer }))
      if ('text' in answer) return void json(format.say(answer))
      const { status, message = `Stand-in error ${status}`, retryAfter, isHidden } = answer
      // Has to be set before `json`, which sends the headers.
      if (retryAfter) response.setHeader('Retry-After', retryAfter)
      json(format.fail(status, message), isHidden ? 200 : status)
    }
  }).listen(0, '127.0.0.1')
  // Port 0 lets the system choose, and the number is known once the server listens.
  await once(server, 'listening')
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  /** Playwright answers preflights by itself, so this asks in place of the browser. */
  async function passesPreflight(request: Request) {
    const sentByBrowsers = /^(accept.*|user-agent|referer|origin|sec-.*|content-length|host|connection)$/
    // Headers that browsers add themselves are taken out; each of the rest must be in the format's
    // `allowed`. One that is missing there makes the answer false, and the route aborts the
    // request as a browser would.
    const names = Object.keys(request.headers()).filter(name => !sentByBrowsers.test(name))
    const { pathname } = new URL(request.url())
    const answer = await fetch(address + pathname, {
      method: 'OPTIONS',
      headers: { 'Access-Control-Request-Headers': names.join(',') },
    })
    const allowed = answer.headers.get('Access-Control-Allow-Headers')?.split(', ') ?? []
    return names.every(name => allowed.includes(name))
  }

  await context?.route(
    ({ hostname }) => providerHosts.includes(hostname),
    async route => {
      const request = route.request()
      if (!(await passesPreflight(request))) return route.abort()
      const { pathname, search } = new URL(request.url())
      // A connection that `cut line` destroys makes this fetch fail; the page then gets a network
      // error.
      const response = await route.fetch({ url: address + pathname + search }).catch(() => null)
      return response ? route.fulfill({ response }) : route.abort()
    },
  )

  return {
    /** For providers with an address of the user's own. */
    address,
    /** All questions so far. */
    asked,
    /** How the next questions are answered, one by one; then it is `state.answer` again. */
    next,
    state,
    /** Breaks the silence, once there is one. */
    async speak(answer: AiAnswer) {
      while (held.length === 0) await pause(20)
      // `splice` empties the list first, so a request silenced again waits for the next call.
      for (const send of held.splice(0)) send(answer)
    },
    close() {
      // `close` alone would wait for requests that are still held.
      server.closeAllConnections()
      server.close()
    },
  }
}
