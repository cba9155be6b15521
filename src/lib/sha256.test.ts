/*
 * Holds the digest code to published results, to the platform's own hash at lengths around the
 * padding limits, and to its rules on input.
 */
import { createHash } from 'node:crypto'
import { expect, it } from 'vitest'
import { sha256 } from './sha256.ts'

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex')

it('gives the standard digests', () => {
  const encode = (text: string) => new TextEncoder().encode(text)
  expect(hex(sha256(encode('')))).toBe('e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855')
  expect(hex(sha256(encode('abc')))).toBe('ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad')
})

it('pads every length as the platform does', () => {
  // 55 bytes plus nine of padding fill one block exactly; 56 need a second. 119 and 120 do the
  // same one block later.
  for (const length of [1, 55, 56, 63, 64, 119, 120, 1000]) {
    const message = Uint8Array.from({ length }, (_, index) => index * 31)
    expect(hex(sha256(message)), `${length} bytes`).toBe(createHash('sha256').update(message).digest('hex'))
  }
})

it('hashes only what a view covers, and refuses anything else', () => {
  const bytes = new TextEncoder().encode('xxabcxx')
  const abc = sha256(new TextEncoder().encode('abc'))
  // The view starts at offset 2 of a longer buffer, so hashing the whole buffer would fail here.
  expect(sha256(bytes.subarray(2, 5))).toEqual(abc)
  expect(sha256(new DataView(bytes.buffer, 2, 3))).toEqual(abc)
  expect(sha256(bytes.slice(2, 5).buffer)).toEqual(abc)
  expect(() => sha256('abc' as never)).toThrow(
    new TypeError('sha256: data must be an ArrayBuffer or an ArrayBuffer view'),
  )
})
