/*
 * Has a recording written down, either by a Gemini model that gets it inside a chat request or by
 * a transcription endpoint that gets it as a form. Both ways expect a config whose key is already
 * open, and both throw AiError, so the caller can decide on another try.
 */
import { toBase64 } from '../../lib/base64'
import type { AiConfig } from '../aiConfig'
import { supportsTranscription } from '../aiProviders'
import { aiProviderBaseUrl, authorization, readWords } from './chat'
import { AiError, askProvider, labelOf, unexpectedFormat } from './request'
import { wavOf } from './wavOf'

const instruction = 'Transcribe this recording exactly as spoken. Return only the transcription text.'

/** The forms that Gemini promises to read. Browsers and phones record in others. */
const knownToGemini = /^audio\/(wav|mp3|aiff|aac|ogg|flac)\b/
/** A request may have 20 MB, in which four characters stand for three bytes; the rest of it is short. */
const mostBytes = 14_900_000

async function forGemini(recording: Blob): Promise<Blob> {
  if (knownToGemini.test(recording.type)) return recording
  // A recording that the browser can't decode is no failure here; it goes out unconverted.
  const wav = await wavOf(recording).catch(() => null)
  // At 32,000 bytes a second the limit is reached after about 7 minutes and 45 seconds; a longer
  // recording keeps its own form.
  return wav && wav.size <= mostBytes ? wav : recording
}

async function askGemini(recording: Blob, config: AiConfig): Promise<string> {
  const sent = await forGemini(recording)
  const data = toBase64(new Uint8Array(await sent.arrayBuffer()))
  const body = {
    contents: [{ parts: [{ inlineData: { mimeType: sent.type || 'audio/webm', data } }, { text: instruction }] }],
  }
  const address = `${aiProviderBaseUrl(config)}/models/${config.model}:generateContent`
  const answer = await askProvider(
    config,
    { address, headers: authorization(config), body },
    'Gemini transcription error',
  )
  // Empty text passes, as silence is a valid result.
  return readWords(config, answer)
}

async function askOpenAi(recording: Blob, config: AiConfig): Promise<string> {
  const body = new FormData()
  // The name tells the form of the recording: "audio/mp4" gives "recording.m4a", anything without
  // m4a or mp4 in its type "recording.webm".
  body.append('file', recording, `recording.${/m4a|mp4/.test(recording.type) ? 'm4a' : 'webm'}`)
  body.append('model', config.provider === 'custom' ? 'whisper-1' : 'gpt-transcribe')
  const request = { address: `${aiProviderBaseUrl(config)}/audio/transcriptions`, headers: authorization(config), body }
  try {
    const answer = (await askProvider(config, request, 'Transcription API error')) as { text?: unknown } | null
    if (typeof answer?.text !== 'string') throw unexpectedFormat(config.provider)
    return answer.text
  } catch (error) {
    const isUnable = config.provider === 'custom' && error instanceof AiError && (error.status ?? 0) >= 500
    // A message that begins like this is the fallback, such as "Transcription API error: 500", so
    // the server gave no reason of its own and the hint helps.
    if (!isUnable || !error.message.startsWith('Transcription API error')) throw error
    const hint = '(your custom endpoint may not support audio transcription — try OpenAI or Gemini directly)'
    // Status and wait are carried over, because withAiRetry judges by them.
    throw new AiError(`${error.message} ${hint}`, error.status, error.retryAfterMs)
  }
}

export async function requestTranscription(recording: Blob, config: AiConfig): Promise<string> {
  const { provider } = config
  if (!supportsTranscription(config)) {
    throw new AiError(`${labelOf(provider)} does not support audio transcription. Use the text input instead.`)
  }
  return (provider === 'gemini' ? askGemini : askOpenAi)(recording, config)
}
