const reserved = '__zelvo_'

/** Proves that a device has the account's passphrase. */
export const keyCheckId = `${reserved}keycheck`

/** Rows of the sync itself: no data. */
export const isReservedEntityId = (id: string) => id.startsWith(reserved)
