import { isMap } from '../../lib/isMap'
import { isIosShell, phoneBridge } from '../../platform/bridges'
import { keyDatabase } from '../../platform/keyDatabase'
import { secureGet, secureSet } from '../../platform/secureStore'

// Where this device keeps the key of synced files: in the secure store of a phone's shell, else in the browser, which
// doesn't hand it out.

type Bytes = Uint8Array<ArrayBuffer>

export interface FileKey {
  key: CryptoKey
  /** What the key was made with, beside the passphrase. It stands in every file, too. */
  salt: Bytes
}

const keys = keyDatabase('tolvane-crypto')
const slot = 'sync-key'

export const importKey = (bytes: Bytes) =>
  crypto.subtle.importKey('raw', bytes, 'AES-GCM', false, ['encrypt', 'decrypt'])

const phoneSlots = {
  ios: { read: () => secureGet(slot), write: (text: string | null) => void secureSet(slot, text) },
  android: {
    read: () => phoneBridge()?.getSyncKey?.() ?? null,
    write: (text: string | null) => phoneBridge()?.storeSyncKey?.(text),
  },
}

const phoneSlot = () => (isIosShell() ? phoneSlots.ios : phoneBridge()?.getSyncKey ? phoneSlots.android : null)

const phoneText = (rawKey: Bytes, salt: Bytes) => btoa(JSON.stringify({ rawKey: [...rawKey], salt: [...salt] }))

const isBytes = (value: unknown): value is ArrayLike<number> =>
  (Array.isArray(value) || ArrayBuffer.isView(value)) && 'length' in value && Number(value.length) > 0

async function toFileKey(record: unknown): Promise<FileKey | null> {
  if (!isMap(record) || !isBytes(record.salt)) return null
  const salt = Uint8Array.from(record.salt)
  if (record.key instanceof CryptoKey) return { key: record.key, salt }
  return isBytes(record.rawKey) ? { key: await importKey(Uint8Array.from(record.rawKey)), salt } : null
}

/** A key that an earlier version of the iOS shell left in the browser. */
async function moveToSecureStore(): Promise<boolean> {
  const record = await keys.read(slot)
  if (!isMap(record) || !isBytes(record.rawKey) || !isBytes(record.salt)) return false
  const isMoved = secureSet(slot, phoneText(Uint8Array.from(record.rawKey), Uint8Array.from(record.salt)))
  if (isMoved) console.info('[crypto] file-tier key moved from IndexedDB to the device secure store')
  return isMoved
}

async function readPhoneKey(text: string | null): Promise<FileKey | null> {
  return text ? toFileKey(JSON.parse(atob(text))) : null
}

/** Null when there is none that can be used. */
export async function readFileKey(): Promise<FileKey | null> {
  try {
    const phone = phoneSlot()
    if (!phone) return await toFileKey(await keys.read(slot))
    const key = await readPhoneKey(phone.read())
    return key ?? (isIosShell() && (await moveToSecureStore()) ? await readPhoneKey(phone.read()) : null)
  } catch {
    return null
  }
}

export async function storeFileKey(rawKey: Bytes, { key, salt }: FileKey): Promise<void> {
  const phone = phoneSlot()
  if (phone) phone.write(phoneText(rawKey, salt))
  else await keys.write(slot, { key, salt })
}

export async function removeFileKey(): Promise<void> {
  try {
    phoneSlot()?.write(null)
  } catch {
    // The shell has no such store.
  }
  await keys.remove(slot)
}
