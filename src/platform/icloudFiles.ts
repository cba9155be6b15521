import { askPhone, desktopBridge, isIosShell, isMacDesktopShell, phoneBridge } from './bridges'
import { askShell, isDone } from './shellAnswers'

// Files in the planner's own folder of iCloud Drive. Paths begin there, with "/" between folders.

export const isIcloudAvailable = () =>
  isIosShell() || (isMacDesktopShell() && Boolean(desktopBridge()?.listICloudFiles))

/** Whether what was read only says that the device is still fetching the file. */
export function isIcloudDownloadingAnswer(text: string | null): boolean {
  if (!text?.startsWith('{')) return false
  try {
    return JSON.parse(text).downloading === true
  } catch {
    return false
  }
}

/** Whether the shell has done it: the phone answers a record, the desktop a plain yes. */
const isIcloudDone = async (onPhone: () => unknown, onDesktop: () => unknown) =>
  isIcloudAvailable() && (isIosShell() ? (onPhone() as { ok?: unknown } | null)?.ok === true : await isDone(onDesktop))

export const icloudFiles = {
  isAvailable: isIcloudAvailable,

  /** The names of the files in a folder; none when it can't be read. */
  async listFiles(folder: string): Promise<string[]> {
    if (!isIcloudAvailable()) return []
    const names = isIosShell()
      ? askPhone('iCloudListFiles', folder)
      : await askShell(() => desktopBridge()?.listICloudFiles?.(folder)).catch(() => null)
    return Array.isArray(names) ? names : []
  },

  /** Null when there is no such file. Fails when the shell does. */
  async readFile(path: string): Promise<string | null> {
    if (!isIcloudAvailable()) return null
    const read = () => (isIosShell() ? phoneBridge()?.iCloudReadFile?.(path) : desktopBridge()?.readICloudFile?.(path))
    return (await askShell(read)) ?? null
  },

  writeFile: (path: string, text: string) =>
    isIcloudDone(
      () => askPhone('iCloudWriteFile', path, text),
      () => desktopBridge()?.writeICloudFile?.(path, text),
    ),

  deleteFile: (path: string) =>
    isIcloudDone(
      () => askPhone('iCloudDeleteFile', path),
      () => desktopBridge()?.deleteICloudFile?.(path),
    ),

  makeDir: (path: string) =>
    isIcloudDone(
      () => askPhone('iCloudMakeDir', path),
      () => desktopBridge()?.makeICloudDir?.(path),
    ),
}
