import { NotebookText } from 'lucide-react'
import { displayTitle, plainTitle, splitWebLinks, splitWikiLinks } from '../lib/titleText'
import { OutsideLink } from './OutsideLink'

interface TextProps {
  title: string
  /** Tags are small and pale, written like the rest, or left out. */
  tags?: 'marked' | 'plain' | 'hidden'
}

interface TitleTextProps extends TextProps {
  /** Turns the wiki links of the title into buttons that open their notes. */
  onOpenNote?(note: string): void
  /** The name of such a button, where the note's own name doesn't do. */
  openLabel?(note: string): string
}

/** A task's title, with its links there to be followed. */
export function TitleText({ title, tags, onOpenNote, openLabel = note => note }: TitleTextProps) {
  if (!onOpenNote) return <TextWithLinks title={title} tags={tags} />
  return splitWikiLinks(title).map((piece, index) =>
    'text' in piece ? (
      <TextWithLinks key={index} title={piece.text} tags={tags} />
    ) : (
      <button
        key={index}
        type="button"
        title={openLabel(piece.note)}
        aria-label={openLabel(piece.note)}
        className="underline underline-offset-2 [-webkit-app-region:no-drag]"
        onClick={event => {
          event.stopPropagation()
          onOpenNote(piece.note)
        }}
      >
        <NotebookText size="1em" className="mr-1 inline align-[-0.125em]" />
        {piece.label}
      </button>
    ),
  )
}

function TextWithLinks({ title, tags = 'marked' }: TextProps) {
  return splitWebLinks(title).map((piece, index) =>
    'text' in piece ? (
      <Words key={index} title={piece.text} tags={tags} />
    ) : (
      <OutsideLink key={index} href={piece.href}>
        {piece.label}
      </OutsideLink>
    ),
  )
}

function Words({ title, tags }: TextProps) {
  const words = tags === 'hidden' ? plainTitle(title) : displayTitle(title)
  // The blanks between these words and a link beside them.
  const text = `${/^\s/.test(title) ? ' ' : ''}${words}${/\s$/.test(title) ? ' ' : ''}`
  if (tags !== 'marked') return text
  return text.split(/(#\p{L}[\p{L}\p{N}_]*)/u).map((part, index) => (index % 2 ? <Tag key={index} tag={part} /> : part))
}

/** Chinese may break behind any letter, and behind a "#": the first letter stays with it. Other tags are one text. */
function Tag({ tag }: { tag: string }) {
  const start = tag.match(/^#\p{Ideographic}/u)?.[0]
  return (
    <small className="italic">
      {start && <span className="whitespace-nowrap">{start}</span>}
      {tag.slice(start?.length)}
    </small>
  )
}
