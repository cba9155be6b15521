/** A store of texts, such as the local store by its observed or its unobserved path. */
export interface TextStore {
  read(key: string): string | null
  /** Throws when the store refuses, as with a full disk. */
  write(key: string, text: string): void
  remove(key: string): void
}

/** Whether a store has refused a text because it has no room for it. */
export const isFull = (error: unknown) =>
  error instanceof Error && ['QuotaExceededError', 'NS_ERROR_DOM_QUOTA_REACHED'].includes(error.name)

/**
 * Writes all these texts (null removes a key) and then runs `finish`, or leaves the store as it was and fails. What
 * shrinks goes first: so a nearly full store refuses no step whose end fits, neither forwards nor on the way back.
 */
export function writeTogether(store: TextStore, texts: Record<string, string | null>, finish = () => {}): void {
  const steps = Object.entries(texts).map(([key, text]) => ({ key, text, before: store.read(key) }))
  const growth = ({ text, before }: (typeof steps)[number]) => (text?.length ?? 0) - (before?.length ?? 0)
  const put = (key: string, text: string | null) => (text === null ? store.remove(key) : store.write(key, text))
  const done: typeof steps = []
  try {
    for (const step of steps.sort((a, b) => growth(a) - growth(b))) {
      put(step.key, step.text)
      done.unshift(step)
    }
    finish()
  } catch (error) {
    for (const { key, before } of done) put(key, before)
    throw error
  }
}
