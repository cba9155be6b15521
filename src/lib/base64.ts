// Newer browsers do it themselves, in a hundredth of the time: whole plans pass through here.
interface Native {
  toBase64?(): string
  fromBase64?(base64: string): Uint8Array<ArrayBuffer>
}

/** A call takes only so many values at once. */
const slice = 8192

export function toBase64(bytes: Uint8Array & Native): string {
  if (bytes.toBase64) return bytes.toBase64()
  let text = ''
  for (let at = 0; at < bytes.length; at += slice) text += String.fromCharCode(...bytes.subarray(at, at + slice))
  return btoa(text)
}

export function fromBase64(base64: string): Uint8Array<ArrayBuffer> {
  const native = (Uint8Array as Native).fromBase64?.(base64)
  if (native) return native
  const text = atob(base64)
  const bytes = new Uint8Array(text.length)
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at)
  return bytes
}

export const textToBase64 = (text: string) => toBase64(new TextEncoder().encode(text))
