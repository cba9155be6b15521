/*
 * Reads and writes the roster and the event set, and offers general access by path. The bridge is
 * looked up anew on each call, and a file chosen by itself is preferred to a path in the folder.
 * Reads give error text where there is no way to the file, and writes give false.
 */
import type { DirectAccessBridge } from '../../../platform/bridges'
import { askShell, errorText, isDone, readFrom } from '../../../platform/shellAnswers'

// Files beside the shared one: by their path where the user has chosen a folder, each chosen by itself where it is a
// single file.

export function createSideFiles(getBridge: () => DirectAccessBridge | null) {
  const paths = () => getBridge()?.paths

  async function readAt(path: string, label: string, subject = `the ${label} is`): Promise<string | null> {
    const folder = paths()
    if (folder) return readFrom(() => folder.read(path), `${label} unavailable`)
    return errorText(getBridge() ? `${subject} not reachable on this platform` : 'no bridge')
  }

  async function writeAt(path: string, text: string): Promise<boolean> {
    const folder = paths()
    if (!folder) return false
    // Kept as a function because it may run twice: once directly, and again after the directory
    // has been made.
    const write = () => isDone(() => folder.write(path, text))
    if (await write()) return true
    // For 'a/b/c.json' this is 'a/b'. For 'c.json' it is empty, so there is no directory to make
    // and the first failure stands.
    const dir = path.split('/').slice(0, -1).join('/')
    if (!dir) return false
    // The outcome is not looked at; the second write decides.
    await isDone(() => folder.makeDir(dir))
    return write()
  }

  const sideFile = (member: 'users' | 'events', label: string) => ({
    isSupported: () => Boolean(getBridge()?.[member] ?? paths()),
    read(path: string): Promise<string | null> {
      // With a chosen file the path is ignored, since the shell already knows which file is meant.
      const chosen = getBridge()?.[member]
      return chosen ? readFrom(() => chosen.read(), `${label} unavailable`) : readAt(path, label)
    },
    write(path: string, text: string): Promise<boolean> {
      const chosen = getBridge()?.[member]
      return chosen ? isDone(() => chosen.write(text)) : writeAt(path, text)
    },
  })

  const roster = sideFile('users', 'roster')
  const events = sideFile('events', 'event set')
  return {
    rosterSupported: roster.isSupported,
    rosterRead: roster.read,
    rosterWrite: roster.write,
    eventsSupported: events.isSupported,
    eventsRead: events.read,
    eventsWrite: events.write,
    writeFileAt: writeAt,
    /** Anything in the chosen folder. */
    files: {
      supported: () => Boolean(paths()),
      // Null stands both for a missing folder and for a failed call.
      list: (dir: string): Promise<string[] | null> => askShell(() => paths()?.list(dir) ?? null).catch(() => null),
      read: (path: string) => readAt(path, 'file', 'files by path are'),
      remove: (path: string) => isDone(() => paths()?.remove(path)),
    },
  }
}
