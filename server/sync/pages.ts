const longestPage = 500
const biggestPage = 1_000_000

/** As many rows as go into one answer; at least one, whatever its size. */
export function takePage<Row extends { envelope: string }>(rows: Iterable<Row>, length = longestPage) {
  const page: Row[] = []
  let size = 0
  for (const row of rows) {
    size += row.envelope.length
    const isFull = page.length >= Math.min(length, longestPage) || size > biggestPage
    if (isFull && page.length > 0) return { rows: page, hasMore: true }
    page.push(row)
  }
  return { rows: page, hasMore: false }
}
