import { highlightMatch } from '../lib/highlightMatch'

/** A search result: the text around the query, which stands out. */
export function HighlightedText({ text, query }: { text: string; query: string }) {
  const found = highlightMatch(text, query)
  if (!found) return text
  return (
    <>
      {found.before}
      <mark className="bg-transparent font-bold text-accent">{found.match}</mark>
      {found.after}
    </>
  )
}
