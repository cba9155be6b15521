/**
 * The tag of a file as a later precondition names it. A server or proxy that compresses its answers marks their tags, and
 * would not know those again.
 */
export function normalizeEtag(tag: string | null): string | null {
  const bare = tag?.replace(/^W\//, '')
  if (!bare) return null
  return bare.length > 1 && bare.startsWith('"') && bare.endsWith('"')
    ? bare.replace(/-(gzip|br)"$/, '"')
    : bare.replace(/-(gzip|br)$/, '')
}
