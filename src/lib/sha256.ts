// SHA-256 (FIPS 180-4), for pages outside secure contexts, where the platform offers no digest.

// biome-ignore format: the standard's table, eight to a line
const roundConstants = new Uint32Array([
  0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5,
  0xd807aa98, 0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174,
  0xe49b69c1, 0xefbe4786, 0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da,
  0x983e5152, 0xa831c66d, 0xb00327c8, 0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967,
  0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13, 0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85,
  0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819, 0xd6990624, 0xf40e3585, 0x106aa070,
  0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a, 0x5b9cca4f, 0x682e6ff3,
  0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7, 0xc67178f2,
])

// biome-ignore format: the standard's table
const firstState = new Uint32Array([
  0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a, 0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19,
])

const blockBytes = 64

/**
 * Pads the message to whole blocks, mixes these in order into one running state, and writes its
 * eight words out as 32 bytes.
 */
export function sha256(data: ArrayBuffer | ArrayBufferView): Uint8Array<ArrayBuffer> {
  const message = padded(bytesOf(data))
  // A copy, because mixBlock writes into the state; otherwise a second call would start from the
  // first one's result.
  const state = firstState.slice()
  for (let start = 0; start < message.byteLength; start += blockBytes) {
    mixBlock(state, new DataView(message.buffer, start, blockBytes))
  }
  const digest = new DataView(new ArrayBuffer(32))
  state.forEach((word, index) => {
    // DataView writes big-endian unless told otherwise, as the standard asks, whatever the
    // machine's own byte order.
    digest.setUint32(index * 4, word)
  })
  return new Uint8Array(digest.buffer)
}

export const textDigest = (text: string) => sha256(new TextEncoder().encode(text))

export const toHex = (bytes: Uint8Array) => Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')

function bytesOf(data: unknown): Uint8Array {
  // Offset and length must come along, or a view into a larger buffer would be hashed with its
  // surroundings.
  if (ArrayBuffer.isView(data)) return new Uint8Array(data.buffer, data.byteOffset, data.byteLength)
  if (data instanceof ArrayBuffer) return new Uint8Array(data)
  throw new TypeError('sha256: data must be an ArrayBuffer or an ArrayBuffer view')
}

/** The message, one bit, zeros, and its length in bits in the last eight bytes. */
function padded(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  // Nine bytes are the least that padding adds: one for the marker bit, eight for the length. 55
  // bytes give 64, 56 give 128, and an empty message still gets one block.
  const message = new Uint8Array(Math.ceil((bytes.length + 9) / blockBytes) * blockBytes)
  message.set(bytes)
  message[bytes.length] = 0x80
  new DataView(message.buffer).setBigUint64(message.length - 8, BigInt(bytes.length) * 8n)
  return message
}

/**
 * The result is a signed 32-bit number and may be negative; storing it in a Uint32Array or
 * applying "| 0" brings sums back to 32 bits.
 */
const rotate = (word: number, bits: number) => (word >>> bits) | (word << (32 - bits))

function mixBlock(state: Uint32Array, block: DataView): void {
  const schedule = new Uint32Array(64)
  const at = (t: number) => schedule[t] as number
  for (let t = 0; t < 16; t++) schedule[t] = block.getUint32(t * 4)
  for (let t = 16; t < 64; t++) {
    const early = rotate(at(t - 15), 7) ^ rotate(at(t - 15), 18) ^ (at(t - 15) >>> 3)
    const late = rotate(at(t - 2), 17) ^ rotate(at(t - 2), 19) ^ (at(t - 2) >>> 10)
    // The sum may exceed 32 bits; storing it in the Uint32Array keeps the low 32.
    schedule[t] = at(t - 16) + early + at(t - 7) + late
  }
  let [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = state
  for (let t = 0; t < 64; t++) {
    // Where a bit of e is 1 the bit of f is taken, elsewhere that of g.
    const choice = (e & f) ^ (~e & g)
    const majority = (a & b) ^ (a & c) ^ (b & c)
    const first = h + (rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25)) + choice + (roundConstants[t] as number) + at(t)
    const second = (rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22)) + majority
    // The order matters: each variable takes its neighbour's old value before that is overwritten,
    // and e needs d before d becomes c.
    h = g
    g = f
    f = e
    e = (d + first) | 0
    d = c
    c = b
    b = a
    a = (first + second) | 0
  }
  // The block's outcome is added to the state it began with, which the loop above left untouched.
  for (const [index, word] of [a, b, c, d, e, f, g, h].entries()) state[index] = (state[index] as number) + word
}
