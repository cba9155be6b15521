// Keys and random numbers without the browser's own, which would take most of the time: what one key has sealed opens with
// the same key alone, and the same history has the same ids each time.

interface Key {
  bytes: Buffer
}

let count = 0

export function beginCount(): void {
  count = 0
}

const keyOf = (...parts: Uint8Array[]): Key => ({ bytes: Buffer.concat(parts) })

export const quickCrypto = {
  randomUUID: () => `id-${++count}`,
  getRandomValues(bytes: Uint8Array) {
    new DataView(bytes.buffer).setUint32(0, ++count)
    return bytes
  },
  subtle: {
    importKey: async (_: string, bytes: Uint8Array) => keyOf(bytes),
    exportKey: async (_: string, { bytes }: Key) => bytes,
    deriveBits: async ({ salt }: { salt: Uint8Array }, { bytes }: Key) => keyOf(bytes, salt).bytes,
    deriveKey: async ({ salt, info }: { salt: Uint8Array; info: Uint8Array }, { bytes }: Key) =>
      keyOf(bytes, salt, info),
    sign: async (_: string, { bytes }: Key, data: Uint8Array) => keyOf(bytes, data).bytes,
    encrypt: async (_: unknown, { bytes }: Key, plain: Uint8Array) => keyOf(bytes, plain).bytes,
    async decrypt(_: unknown, { bytes }: Key, sealed: Uint8Array) {
      if (!bytes.equals(sealed.subarray(0, bytes.length))) throw new Error('another key')
      return sealed.slice(bytes.length)
    },
  },
}
