import { sha256 } from '../lib/sha256.ts'

// Outside secure contexts (a page served over plain HTTP on the home network) the platform hides `crypto.randomUUID`
// and `crypto.subtle`. The planner needs both.

export function installRandomUuid(): void {
  if (typeof crypto.randomUUID !== 'function') Object.assign(crypto, { randomUUID })
}

function randomUUID(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  const hex = Array.from(bytes, (byte, index) => {
    const marked = index === 6 ? (byte & 0x0f) | 0x40 : index === 8 ? (byte & 0x3f) | 0x80 : byte
    return marked.toString(16).padStart(2, '0')
  }).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}

export function installDigestShim(): void {
  try {
    if (crypto.subtle) return
    Object.defineProperty(crypto, 'subtle', {
      value: { digest },
      writable: true,
      configurable: true,
      enumerable: false,
    })
  } catch {
    // Callers treat a missing digest as a failed operation.
  }
}

async function digest(algorithm: AlgorithmIdentifier, data: BufferSource): Promise<ArrayBuffer> {
  const name = (typeof algorithm === 'string' ? algorithm : algorithm?.name)?.toUpperCase()
  if (name === 'SHA-256') return sha256(data).buffer
  throw new Error(
    `crypto.subtle.digest: ${name || 'unknown'} is not available outside a secure context (only SHA-256 is shimmed)`,
  )
}

/** Functions that the oldest browsers named in vite.config.ts don't have yet, as far as the planner needs them. */
export function installNewerFunctions(): void {
  URL.canParse ??= canParse
  // A thread has no elements.
  if (typeof Element === 'function') Element.prototype.checkVisibility ??= checkVisibility
  if (!Intl.Segmenter) Object.assign(Intl, { Segmenter: PlainSegmenter })
}

function canParse(address: string | URL, base?: string | URL): boolean {
  try {
    return Boolean(new URL(address, base))
  } catch {
    return false
  }
}

function checkVisibility(this: Element): boolean {
  return this.getClientRects().length > 0
}

/** One character with all that joins it, such as the parts of a family; a sentence with the space behind it. */
const segmentForms = {
  grapheme: /\p{RI}{2}|(?:\r\n|.)(?:\p{M}|\p{EMod}|\u200d.)*/gsu,
  sentence: /.+?(?:[.!?](?=\s)|[。！？]|$)\s*/gsu,
}

class PlainSegmenter {
  private readonly form: RegExp
  constructor(_language?: string, { granularity = 'grapheme' }: { granularity?: keyof typeof segmentForms } = {}) {
    this.form = segmentForms[granularity]
  }
  segment = (text: string) => Array.from(text.matchAll(this.form), ([segment]) => ({ segment }))
}
