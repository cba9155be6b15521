import { useMemo } from 'react'
import { formatDuration } from '../../lib/durationText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'

type Figure = number | null | undefined

/** Writes figures in the user's language, and "—" for what isn't known. */
export function useFigureTexts() {
  const { t } = useTranslation()
  const language = useLanguage()
  const numbers = useMemo(() => new Intl.NumberFormat(language), [language])
  const count = (value: Figure) => (value == null ? '—' : numbers.format(value))
  const ratio = (value: Figure, total: Figure) =>
    value == null || total == null ? '—' : `${count(value)} / ${count(total)}`
  return {
    count,
    minutes: (value: Figure) => (value == null ? '—' : formatDuration(value, t)),
    ratio,
    /** Where nothing could be compared, 0 would be praise. */
    compared: (value: Figure, total: Figure) => ratio(value, total || null),
  }
}
