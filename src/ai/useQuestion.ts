import { holdReload, useCommands, useWatchableState } from '../core'

export interface Question<Answer> {
  isAsking: boolean
  /** Also an earlier one, until the next has come. */
  answer?: Answer
  /** Why the last request has failed, in words for the user. */
  error?: string
}

/** What has become of a question to the model, for whoever shows it. While it is asked, another press changes nothing. */
export function useQuestion<Input extends unknown[], Answer>(request: (...input: Input) => Promise<Answer>) {
  const [question, setQuestion] = useWatchableState<Question<Answer>>({ isAsking: false })
  const commands = useCommands({
    async ask(...input: Input) {
      if (setQuestion.now().isAsking) return
      setQuestion(({ answer }) => ({ isAsking: true, answer }))
      // The answer has its price, and whoever waits for it touches nothing.
      const endHold = holdReload()
      try {
        const answer = await request(...input)
        setQuestion({ isAsking: false, answer })
      } catch (error) {
        setQuestion(({ answer }) => ({ isAsking: false, answer, error: (error as Error).message }))
      } finally {
        endHold()
      }
    },
    forget: () => setQuestion(({ isAsking }) => ({ isAsking })),
  })
  return { question, ...commands }
}
