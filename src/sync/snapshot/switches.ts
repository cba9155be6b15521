// Where the store keeps this device's switches for each way of syncing. On unless one says "false".

export const icloudSwitch = 'tolvane-icloud-sync-enabled'
export const directAccessSwitch = 'tolvane-direct-access-enabled'
/** "true" or nothing. */
export const encryptSwitch = 'tolvane-direct-access-encrypt'
