// Set when everything on this device is being erased. It stays set until the page reloads: nothing may be saved or
// synced meanwhile, or the erased data would come back.

let resetting = false

export const isResetInProgress = () => resetting

export function startReset(): void {
  resetting = true
}
