import type { FileAnswer } from './bridges'
import { runAfter } from './pageTime'

const silenceMs = 60_000

/** Fails when the shell does, and when it keeps silent: all other syncing waits for the answer. */
export async function askShell<Answer>(ask: () => Answer | Promise<Answer>): Promise<Answer> {
  let callOff = () => {}
  const silence = new Promise<never>((_, reject) => {
    callOff = runAfter(() => reject(new Error('no answer')), silenceMs)
  })
  try {
    return await Promise.race([ask(), silence])
  } finally {
    callOff()
  }
}

export const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

export const isTrueAnswer = (answer: unknown) => answer === true || answer === 'true'

/** Whether the shell has done it. A refusal to answer counts as no. */
export const isDone = (ask: () => unknown): Promise<boolean> =>
  askShell(ask).then(isTrueAnswer, error => {
    console.error('[sync] a shell has failed:', messageOf(error))
    return false
  })

// What a transport reads where there is no text.
export const downloadingText = '{"downloading":true}'
export const errorText = (error: string) => JSON.stringify({ error })

/** The file's text, or what stands for it. */
export async function readFrom(
  ask: () => FileAnswer | null | Promise<FileAnswer | null>,
  unknownError: string,
): Promise<string | null> {
  try {
    const answer = await askShell(ask)
    if (answer?.kind === 'absent') return null
    if (answer?.kind === 'downloading') return downloadingText
    return answer?.kind === 'text' ? (answer.text ?? null) : errorText(answer?.error ?? unknownError)
  } catch (error) {
    return errorText(messageOf(error))
  }
}
