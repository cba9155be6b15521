import { isIcloudAvailable } from '../../platform/icloudFiles'
import { directAccessTransport } from '../../sync'
import { hasVaultConnection } from '../../syncServer'
import {
  hasWebdavLogin,
  isDirectAccessIntentsEnabled,
  isIcloudIntentsEnabled,
  readStoredIntentConfig,
  readVaultIntentsConfig,
} from '../intentConfig'

// Which ways events go. Light: whoever changes the planner asks.

export const isIcloudIntentsActive = () => isIcloudIntentsEnabled() && isIcloudAvailable()
export const isVaultIntentsActive = () => readVaultIntentsConfig()?.enabled === true && hasVaultConnection()

/** Until the shell has told whether a folder is connected, it counts as one. */
export const isDirectAccessIntentsActive = ({ eventsSupported, getSnapshot } = directAccessTransport) =>
  isDirectAccessIntentsEnabled() && eventsSupported() && getSnapshot().status !== 'disconnected'

const targets = {
  webdav: () => hasWebdavLogin(readStoredIntentConfig()),
  icloud: isIcloudIntentsActive,
  vault: isVaultIntentsActive,
  directAccess: () => isDirectAccessIntentsActive(),
}
export type IntentTarget = keyof typeof targets

const isTargetActive = (target: IntentTarget) => targets[target]()

/** None when the planner shares nothing with the sibling apps. */
export const chooseIntentTargets = () => (Object.keys(targets) as IntentTarget[]).filter(isTargetActive)
