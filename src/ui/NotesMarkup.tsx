/*
 * Turns the text of notes into elements in two stages. The parser yields blocks, one for each
 * stretch such as a line, heading or checkbox, and most blocks hold pieces, which are rendered
 * inline. Only pieces of plain text are searched for wiki links, so double brackets within bold or
 * code stay as written. Those links become buttons when a provider of the context above supplies a
 * way to open a note.
 */
import { createContext, use } from 'react'
import { type NotesBlock, type NotesPiece, parseNotes } from '../lib/notesMarkup'
import { openTaskPeek, taskLinkPrefix } from '../lib/taskLinks'
import { splitWikiLinks } from '../lib/titleText'
import { OutsideLink } from './OutsideLink'
import { useTranslation } from './useTranslation'

/** Opens the note that a wiki link names. Without it, such links are plain text. */
export const OpenLinkedNote = createContext<((note: string) => void) | null>(null)

/** Notes as they are read: headings, lists, emphasis and links. */
export function NotesMarkup({ text }: { text: string | null | undefined }) {
  // Null, undefined and empty text all render nothing. Positions serve as keys, which suffices
  // because blocks keep no state of their own.
  return text ? parseNotes(text).map((block, index) => <Block key={index} block={block} />) : null
}

/**
 * Level 1 takes the first entry. A level beyond the third finds none and falls back to the soft
 * style, so level 4 reads index 3 and gets that.
 */
const headingStyles = ['text-lg font-bold', 'font-semibold', 'font-semibold']

function Block({ block }: { block: NotesBlock }) {
  switch (block.type) {
    case 'code':
      return <pre className="overflow-x-auto rounded-sm bg-well px-3 py-2 font-mono text-sm">{block.text}</pre>
    case 'gap':
      return <div className="h-2" />
    case 'line':
      return (
        <p>
          <Pieces pieces={block.pieces} />
        </p>
      )
    case 'heading':
      return (
        <p className={headingStyles[block.level - 1] ?? 'font-medium text-soft'}>
          <Pieces pieces={block.pieces} />
        </p>
      )
    case 'bullet':
      return (
        <div className="flex gap-2">
          •
          <p>
            <Pieces pieces={block.pieces} />
          </p>
        </div>
      )
    // The box is drawn, not an input: it shows the state in the text and can't be ticked here.
    case 'checkbox':
      return (
        <div className="flex gap-2">
          <span
            className={`mt-1 grid size-4 shrink-0 place-items-center rounded-sm border text-xs ${block.isDone ? 'border-accent bg-accent text-on-accent' : 'border-edge'}`}
          >
            {block.isDone && '✓'}
          </span>
          <p className={block.isDone ? 'text-soft line-through' : ''}>
            <Pieces pieces={block.pieces} />
          </p>
        </div>
      )
  }
}

const Pieces = ({ pieces }: { pieces: NotesPiece[] }) =>
  pieces.map((piece, index) => <Piece key={index} piece={piece} />)

function Piece({ piece }: { piece: NotesPiece }) {
  switch (piece.type) {
    case 'text':
      return <Words text={piece.text} />
    case 'code':
      return <code className="rounded-sm bg-well px-1 font-mono text-[0.85em]">{piece.text}</code>
    case 'bold':
      return <strong>{piece.text}</strong>
    case 'italic':
      return <em>{piece.text}</em>
    case 'underline':
      return <u>{piece.text}</u>
    // The address is both target and visible text, and may break anywhere so that a long one
    // doesn't widen the page.
    case 'address':
      return (
        <OutsideLink href={piece.text} className="break-all text-accent">
          {piece.text}
        </OutsideLink>
      )
    // The id is encoded for the address but stands raw in the data attribute, so whoever reads the
    // attribute must not decode it.
    case 'task':
      return (
        <a
          href={taskLinkPrefix + encodeURIComponent(piece.id)}
          data-task-link={piece.id}
          className="text-accent underline underline-offset-2"
          onClick={event => openTaskPeek(event, piece.id)}
        >
          {piece.text}
        </a>
      )
  }
}

function Words({ text }: { text: string }) {
  const { t } = useTranslation()
  const open = use(OpenLinkedNote)
  // Without a provider, or without an opening bracket pair, the text is returned untouched and
  // never split.
  if (!open || !text.includes('[[')) return text
  // Plain stretches come back as strings, which need no key. Only the buttons carry one.
  return splitWikiLinks(text).map((piece, index) =>
    'text' in piece ? (
      piece.text
    ) : (
      <button
        key={index}
        type="button"
        title={t('task.openWikiNote', { name: piece.note })}
        className="text-accent underline decoration-dashed underline-offset-2"
        onClick={event => {
          // Keeps the click from also acting on whatever the notes are shown in.
          event.stopPropagation()
          // The note's name is passed on, which can differ from the label that is shown.
          open(piece.note)
        }}
      >
        {piece.label}
      </button>
    ),
  )
}
