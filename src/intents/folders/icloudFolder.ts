/*
 * Keeps event files in iCloud through the calls of icloudFiles, with names joined to the folder
 * that the config gives. Reading turns what is not yet on the device into null.
 */
import { icloudFiles, isIcloudDownloadingAnswer } from '../../platform/icloudFiles'
import { delivered, notInReach } from '../deliver/delivery'
import { eventsFolder, type IntentConfig } from '../intentConfig'
import type { EventFolder } from './eventFolder'

/** The events folder in the planner's part of iCloud Drive. */
export function openIcloudFolder(config: IntentConfig | null): EventFolder {
  const folder = eventsFolder(config)
  const pathOf = (name: string) => `${folder}/${name}`
  return {
    name: 'icloud',
    place: `icloud ${folder}`,
    list: () => icloudFiles.listFiles(folder),
    async read(name) {
      const text = await icloudFiles.readFile(pathOf(name))
      return !text || text === 'null' || isIcloudDownloadingAnswer(text) ? null : text
    },
    async write(name, text) {
      const write = () => icloudFiles.writeFile(pathOf(name), text)
      // The folder is made only after a failed write. The answer of makeDir is not looked at: the
      // second write decides.
      if (await write()) return delivered
      await icloudFiles.makeDir(folder)
      return (await write()) ? delivered : notInReach
    },
    async remove(name) {
      await icloudFiles.deleteFile(pathOf(name))
    },
  }
}
