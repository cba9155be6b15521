import { startAiServer } from './aiServer'
import { test as plain } from './fixture'

/** With a stand-in for all providers of AI. */
export const test = plain.extend<{ ai: Awaited<ReturnType<typeof startAiServer>> }>({
  ai: async ({ context }, use) => {
    const ai = await startAiServer(context)
    await use(ai)
    ai.close()
  },
})
