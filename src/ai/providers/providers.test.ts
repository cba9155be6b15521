// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { type AiConfig, defaultAiConfig } from '../aiConfig'
import { withBaseUrl, withProvider } from '../aiProviders'
import { callAi, callAiForJson, fetchModelList, transcribeAudio } from './callAi'
import '../../../tests/english'

type Asked = { address: string; headers: Headers; body: Record<string, unknown> }
/**
 * What the stubbed fetch was asked, in order; the length of the list is the number of attempts.
 */
let asked: Asked[]
/**
 * Taken from the front, one for each request. An Error in it is thrown as if the connection had
 * failed.
 */
let answers: (Response | Error)[]

const json = (body: unknown, status = 200, headers = {}) => new Response(JSON.stringify(body), { status, headers })
/**
 * Complete enough to pass the check for a configured provider; each test changes just the fields
 * that it is about.
 */
const config = (fields: Partial<AiConfig> = {}): AiConfig => ({
  ...defaultAiConfig,
  enabled: true,
  apiKey: 'key',
  ...fields,
})
const openAiReply = (content: string, finish_reason = 'stop') =>
  json({ choices: [{ message: { content }, finish_reason }] })

beforeEach(() => {
  // The waits between attempts add up to 7 seconds for a dead line, which fake timers skip.
  vi.useFakeTimers()
  // Refused temperatures are remembered by model, and a note from one test would change the
  // requests of the next.
  localStorage.clear()
  asked = []
  answers = []
  vi.stubGlobal('fetch', async (address: string, { headers, body }: RequestInit) => {
    // Headers makes the names independent of case. A form or a missing body is noted as an empty
    // object.
    asked.push({ address, headers: new Headers(headers), body: typeof body === 'string' ? JSON.parse(body) : {} })
    // With no answer left the line counts as dead, so a request too many shows up as a failure
    // instead of hanging.
    const answer = answers.shift() ?? new TypeError('unreachable')
    if (answer instanceof Error) throw answer
    return answer
  })
})
afterEach(() => vi.unstubAllGlobals())

const ask = async (fields?: Partial<AiConfig>) => {
  // The catch is attached before the timers run, so a rejection during them is already handled.
  // The prefix tells a failure from an answer with the same words.
  const reply = callAi('Be brief.', 'Hello', config(fields)).catch(error => `failed: ${error.message}`)
  await vi.runAllTimersAsync()
  return reply
}

// Each row holds the changed fields, the provider's answer, the expected address and a header that
// must be there. The answers of Anthropic, Gemini and the custom server also carry thoughts, which
// must not reach the reply "Hi".
describe('each provider is asked in its own way', () => {
  it.each<[Partial<AiConfig>, Response, string, string]>([
    [{}, openAiReply('Hi'), 'https://api.openai.com/v1/chat/completions', 'authorization'],
    [
      { provider: 'anthropic' },
      json({
        content: [
          { type: 'thinking', thinking: 'so' },
          { type: 'text', text: 'Hi' },
        ],
        stop_reason: 'end_turn',
      }),
      'https://api.anthropic.com/v1/messages',
      'x-api-key',
    ],
    [
      { provider: 'gemini', model: 'g' },
      json({
        candidates: [{ content: { parts: [{ text: 'so', thought: true }, { text: 'Hi' }] }, finishReason: 'STOP' }],
      }),
      'https://generativelanguage.googleapis.com/v1beta/models/g:generateContent',
      'x-goog-api-key',
    ],
    [
      { provider: 'custom', baseUrl: 'http://127.0.0.1:1234/v1/' },
      openAiReply('<think>so\n</think>\nHi'),
      'http://127.0.0.1:1234/v1/chat/completions',
      'authorization',
    ],
    [
      { provider: 'ollama', apiKey: '' },
      json({ message: { content: 'Hi' }, done_reason: 'stop' }),
      'http://localhost:11434/api/chat',
      'content-type',
    ],
  ])('%o', async (fields, answer, address, header) => {
    answers = [answer]
    expect(await ask(fields)).toBe('Hi')
    expect(asked).toMatchObject([{ address }])
    expect(asked[0]?.headers.has(header)).toBe(true)
    // The language line stands in another place for each provider, so the whole body is searched.
    expect(JSON.stringify(asked[0]?.body)).toContain('Write every user-facing sentence in English.')
  })
})

// Each row gives the answers, how many requests they should cost, and the reply. A passing failure
// is tried up to four times: once, then after 1, 2 and 4 seconds. The status comes from the
// error's code when the response itself is 200, so code 429 is tried again and 403 is not. An
// error without words counts as 502. In "a wrong key" the key is the word "key" itself, which is
// why both places in the message are blanked.
it.each<[string, Partial<AiConfig>, (Response | Error)[], number, string]>([
  ['a busy provider', {}, [json({ error: { message: 'Rate limit reached' } }, 429), openAiReply('Hi')], 2, 'Hi'],
  ['a dead line', {}, [], 4, 'failed: OpenAI could not be reached. Check your connection and try again.'],
  ['a wrong request', {}, [json({ error: { message: 'over 500 tokens' } }, 400)], 1, 'failed: over 500 tokens'],
  [
    'a wrong key',
    {},
    [json({ error: { message: 'Wrong key: key' } }, 401)],
    1,
    'failed: Wrong …: … (Check the API key in Settings.)',
  ],
  ['no dial', {}, [json({ error: { message: 'temperature is unsupported' } }, 400), openAiReply('Hi')], 2, 'Hi'],
  [
    'an error that comes as an answer',
    { provider: 'openrouter' },
    [json({ error: { code: 429, message: 'Rate limited' } }), openAiReply('Hi')],
    2,
    'Hi',
  ],
  [
    'an error in the middle of a sentence',
    { provider: 'openrouter' },
    [
      json({
        choices: [{ message: { content: 'The d' }, finish_reason: 'error', error: { code: 403, message: 'No' } }],
      }),
    ],
    1,
    'failed: No',
  ],
  ['an error without words', {}, [openAiReply('The d', 'error'), openAiReply('Hi')], 2, 'Hi'],
  ['thoughts without a beginning', {}, [openAiReply('so\n</think>\nHi')], 1, 'Hi'],
  [
    'half a sentence',
    {},
    [openAiReply('The day', 'length')],
    1,
    'failed: The answer was cut off at the limit of the model. Try again, or choose another model in Settings.',
  ],
  [
    'a refusal',
    {},
    [openAiReply('', 'content_filter')],
    1,
    'failed: The model declined to answer this. Try again, or choose another model in Settings.',
  ],
  [
    'a question that is let through to no model',
    { provider: 'gemini' },
    [json({ promptFeedback: { blockReason: 'MODEL_ARMOR' } })],
    1,
    'failed: The model declined to answer this. Try again, or choose another model in Settings.',
  ],
  [
    'no key',
    { apiKey: '' },
    [],
    0,
    'failed: AI is not configured. Choose a provider and enter its key or address in Settings.',
  ],
  [
    'a half-typed address',
    { provider: 'custom', baseUrl: 'localhost:1234' },
    [],
    0,
    'failed: The address of the AI server must begin with http:// or https://.',
  ],
])('%s', async (_, fields, given, requests, reply) => {
  answers = given
  expect(await ask(fields)).toBe(reply)
  expect(asked).toHaveLength(requests)
})

// Four requests for three questions: "newest" is refused with 0.3 and asked again without, its
// second question goes without from the start, and "other" still gets 0.3, since the note belongs
// to one model.
it('asks a model only once with a dial that it lacks', async () => {
  answers = [json({ error: { message: 'temperature is unsupported' } }, 400), ...[1, 2, 3].map(() => openAiReply('Hi'))]
  for (const model of ['newest', 'newest', 'other']) await ask({ model })
  expect(asked.map(({ body }) => body.temperature)).toEqual([0.3, undefined, undefined, 0.3])
})

// System bytes count a third, the user's bytes in full. "Hello" stays far below 4096, so no
// options are sent. 6000 and 7000 letters both lie between 4096 and 8192 and get the same doubled
// step, which spares Ollama loading the model anew.
it('tells Ollama how much room a long question needs', async () => {
  for (const question of ['Hello', 'a'.repeat(6000), 'a'.repeat(7000)]) {
    answers = [json({ message: { content: 'Hi' }, done_reason: 'stop' })]
    await callAi('Be brief.', question, config({ provider: 'ollama' }))
  }
  expect(asked.map(({ body }) => body.options)).toEqual([undefined, { num_ctx: 8192 }, { num_ctx: 8192 }])
})

// The fence wins over the stray braces after it. In the second reply the square bracket opens
// first, so the array is taken and not the object within. In the third the span runs from the
// first brace to the last, over both objects, and can't be parsed. The fourth has no brackets at
// all.
it.each([
  ['Here:\n```json\n{"a": 1}\n```\nBye {}', { a: 1 }],
  ['Sure! [{"a": 1}] Done.', [{ a: 1 }]],
  ['{"a": 1} and {"b": 2}', 'Failed to parse AI JSON response. Try again, or choose another model in Settings.'],
  ['None.', 'AI response did not contain valid JSON. Try again, or choose another model in Settings.'],
])('finds the value in %j', async (reply, expected) => {
  answers = [openAiReply(reply)]
  expect(await callAiForJson('s', 'u', config()).catch(error => error.message)).toEqual(expected)
})

// Model "a" is on both pages and "b" comes first, so this covers merging, sorting and labels with
// and without a display name.
it('lists the models of all pages once', async () => {
  answers = [
    json({ data: [{ id: 'b', display_name: 'B' }, { id: 'a' }], has_more: true, last_id: 'a b' }),
    json({ data: [{ id: 'a' }, { id: 'c' }], has_more: false }),
  ]
  expect(await fetchModelList(config({ provider: 'anthropic' }))).toEqual([
    { id: 'a', label: 'a' },
    { id: 'b', label: 'B (b)' },
    { id: 'c', label: 'c' },
  ])
  // The space in the last id must be encoded, or the address of the second page would be broken.
  expect(asked[1]?.address).toMatch(/&after_id=a%20b$/)
  // A body that isn't JSON is tolerated when the status is a failure already, and the status then
  // stands for the missing words. Listing models isn't retried, so one answer is enough and no
  // timer has to run.
  answers = [new Response('', { status: 503 })]
  await expect(fetchModelList(config())).rejects.toThrow(/^HTTP 503$/)
})

it('has recordings written down where the provider can', async () => {
  answers = [json({ text: 'Call the bank' })]
  expect(await transcribeAudio(new Blob(['x'], { type: 'audio/mp4' }), config())).toBe('Call the bank')
  // Fails before a request is made, so no answer is queued for it.
  await expect(transcribeAudio(new Blob(), config({ provider: 'anthropic' }))).rejects.toThrow('does not support')
})

// Both parts are joined as they are, with the space that ends the first. STOP is a proper end,
// while MAX_TOKENS makes the same words an error.
it('takes all that Gemini has heard, and no half of it', async () => {
  const heard = (finishReason: string) =>
    json({ candidates: [{ content: { parts: [{ text: 'Call ' }, { text: 'the bank' }] }, finishReason }] })
  answers = [heard('STOP'), heard('MAX_TOKENS')]
  const gemini = config({ provider: 'gemini' })
  // A recording without a type isn't among the known forms, so converting it is tried first; if
  // that fails, it is sent as it is.
  expect(await transcribeAudio(new Blob(['x']), gemini)).toBe('Call the bank')
  await expect(transcribeAudio(new Blob(['x']), gemini)).rejects.toThrow('cut off')
})

// A key stays with the server it was entered for: another path on the same host keeps it, another
// host empties it. Going back to OpenAI brings back the key that was set there, without the custom
// address.
it('hands no key to another provider or server', () => {
  const own = withBaseUrl(withProvider(config(), 'custom'), 'https://ai.example/v1')
  expect(own.apiKey).toBe('')
  const keyed = { ...own, apiKey: 'own' }
  expect(withBaseUrl(keyed, 'https://ai.example/v2').apiKey).toBe('own')
  expect(withBaseUrl(keyed, 'https://other.example/v1').apiKey).toBe('')
  expect(withProvider(keyed, 'openai')).toMatchObject({ apiKey: 'key', baseUrl: '' })
})
