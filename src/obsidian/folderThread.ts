import { inThread } from '../platform/thread'
import type { VaultAccess } from './access/changeNote'
import { folderWork } from './folderWork'

type Work = typeof folderWork

const thread = inThread<Work>(
  () => new Worker(new URL('./folderWorker.ts', import.meta.url), { type: 'module' }),
  async () => folderWork,
)

/**
 * The browser makes an object for each of thousands of files. Letting go of them holds up whoever has them, the page for up
 * to a second: so they stay in a thread. The folder of a shell can't leave the page. What the thread fails at, the page tries
 * itself: its error says why.
 */
export async function inFolder<Name extends keyof Work>(
  access: VaultAccess,
  name: Name,
  ...values: Parameters<Work[Name]>
): Promise<Awaited<ReturnType<Work[Name]>>> {
  const ask = (work: Work) => (work[name] as (...values: unknown[]) => Promise<never>)(...values)
  const isOfBrowser = typeof FileSystemDirectoryHandle !== 'undefined' && access instanceof FileSystemDirectoryHandle
  return isOfBrowser ? ask(thread).catch(() => ask(folderWork)) : ask(folderWork)
}
