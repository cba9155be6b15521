import { isMap } from '../../lib/isMap'
import { importRootKey } from '../../lib/sealing'
import { isIosShell, phoneBridge } from '../../platform/bridges'
import { openKvDatabase } from '../../platform/kvDatabase'
import { secureGet, secureSet } from '../../platform/secureStore'

// Where this device keeps the root key: in the secure store of a phone's shell, else in the browser, which doesn't hand
// it out.

type Bytes = Uint8Array<ArrayBuffer>

export interface RootKey {
  key: CryptoKey
  /** What the key was made with, beside the passphrase. */
  salt: Bytes
}

const storeName = 'db-root-keys'
const id = 'db-root-key'

const openDatabase = () =>
  openKvDatabase('tolvane-db-crypto-db', database => void database.createObjectStore(storeName, { keyPath: 'id' }))

const phoneSlots = {
  ios: { read: () => secureGet(id), write: (text: string | null) => void secureSet(id, text) },
  android: {
    read: () => phoneBridge()?.getSyncKeyForSlot?.('db'),
    write: (text: string | null) => phoneBridge()?.storeSyncKeyForSlot?.('db', text),
  },
}

/** An older Android shell has one slot only, and the key of synced files lies there. */
const phoneSlot = () => (isIosShell() ? phoneSlots.ios : phoneBridge()?.storeSyncKeyForSlot ? phoneSlots.android : null)

const isBytes = (value: unknown): value is number[] => Array.isArray(value) && value.length > 0

async function toRootKey(record: unknown): Promise<RootKey | null> {
  if (!isMap(record) || !isBytes(record.salt)) return null
  const salt = Uint8Array.from(record.salt)
  if (record.key instanceof CryptoKey) return { key: record.key, salt }
  return isBytes(record.rootBytes) ? { key: await importRootKey(Uint8Array.from(record.rootBytes)), salt } : null
}

const readRecord = async () => (await openDatabase())?.get(storeName, id)

/** Null when there is none that can be used. */
export async function readRootKey(): Promise<RootKey | null> {
  try {
    const phone = phoneSlot()
    const text = phone?.read()
    if (text) return await toRootKey(JSON.parse(atob(text)))
    const record = await readRecord()
    const rootKey = await toRootKey(record)
    // An earlier version of the iOS shell left it in the browser.
    if (phone && rootKey && isBytes(record.rootBytes)) {
      await storeRootKey(Uint8Array.from(record.rootBytes), rootKey)
      console.info('[vault] DB root key moved from IndexedDB to the device secure store')
    }
    return rootKey
  } catch {
    return null
  }
}

/** A key that can't be stored holds until the page goes; then the passphrase is asked for again. */
export async function storeRootKey(rootBytes: Bytes, { key, salt }: RootKey): Promise<void> {
  try {
    const phone = phoneSlot()
    if (phone) phone.write(btoa(JSON.stringify({ rootBytes: [...rootBytes], salt: [...salt] })))
    else await (await openDatabase())?.put(storeName, { id, key, salt: [...salt] })
  } catch (error) {
    console.error('The key of synced rows could not be stored:', error)
  }
}

/** Notes the stored key, and answers the function that stores it again. A browser hands out the record, not the key in it. */
export async function noteStoredKey(): Promise<() => Promise<void>> {
  const text = phoneSlot()?.read()
  const record = await readRecord()
  return async () => {
    await removeRootKey()
    try {
      if (text) phoneSlot()?.write(text)
      if (record) await (await openDatabase())?.put(storeName, record)
    } catch (error) {
      console.error('The key of synced rows could not be stored again:', error)
    }
  }
}

export async function removeRootKey(): Promise<void> {
  try {
    phoneSlot()?.write(null)
    await (await openDatabase())?.delete(storeName, id)
  } catch {
    // There was no key.
  }
}
