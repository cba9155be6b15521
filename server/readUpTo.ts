/**
 * What comes in pieces, or null as soon as it is longer than that. In one buffer that grows: a million tiny pieces would
 * take a hundred times their length.
 */
export async function readUpTo(longest: number, pieces: AsyncIterable<Uint8Array> | Uint8Array[]) {
  let held = new Uint8Array(2 ** 16)
  let length = 0
  for await (const piece of pieces) {
    const end = length + piece.length
    if (end > longest) return null
    if (end > held.length) {
      const larger = new Uint8Array(Math.max(end, 2 * held.length))
      larger.set(held.subarray(0, length))
      held = larger
    }
    held.set(piece, length)
    length = end
  }
  return held.subarray(0, length)
}
