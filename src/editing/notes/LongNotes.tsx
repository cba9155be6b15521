import { memo, useState } from 'react'
import { Button } from '../../ui/Button'
import { NotesMarkup } from '../../ui/NotesMarkup'
import { useTranslation } from '../../ui/useTranslation'

/** Letters that are drawn in a moment. */
const mostAtOnce = 20_000

/** Cut between two lines, or else two words. */
function cutText(text: string): [string, string] {
  if (text.length <= mostAtOnce) return [text, '']
  const start = text.slice(0, mostAtOnce)
  const end = [start.lastIndexOf('\n'), start.lastIndexOf(' ')].find(end => end > 0)
  return end ? [text.slice(0, end), text.slice(end + 1)] : [start, text.slice(mostAtOnce)]
}

/** Notes that may come from a stranger's calendar: tens of thousands of lines would freeze the page, so they come in parts. */
export const LongNotes = memo(function LongNotes({ text }: { text: string }) {
  const { t } = useTranslation()
  const [isRestShown, setRestShown] = useState(false)
  const [start, rest] = cutText(text)
  return (
    <>
      <NotesMarkup text={start} />
      {rest &&
        (isRestShown ? (
          <LongNotes text={rest} />
        ) : (
          <Button
            look="text"
            className="-ml-4"
            onClick={({ currentTarget }) => {
              setRestShown(true)
              // The button goes. What it stands in is scrolled on by keys.
              currentTarget.closest<HTMLElement>('[tabindex="0"]')?.focus({ preventScroll: true })
            }}
          >
            {t('settings.showMore')}
          </Button>
        ))}
    </>
  )
})
