import type { ReactNode } from 'react'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateRangeLabel } from '../../lib/dateLabels'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'

/** One figure of the review and what it counts. */
export const ReviewTile = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="rounded-md bg-well px-3 py-2">
    <dd className="text-lg/7 font-semibold text-balance tabular-nums">{children}</dd>
    <dt className="text-sm/5 text-soft">{label}</dt>
  </div>
)

/** Two in a row, unless larger text has no room for that; the last of an odd number has one for itself. */
export const ReviewTiles = ({ children }: { children: ReactNode }) => (
  <div className="@container">
    <dl className="grid grid-cols-1 gap-2 @2xs:grid-cols-2 each:last:odd:col-span-full each:flex each:flex-col">
      {children}
    </dl>
  </div>
)

export function ReviewHeading({ title, dates }: { title: string; dates: string[] }) {
  const { t } = useTranslation()
  const language = useLanguage()
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-2">
      <h3 className="font-semibold">{title}</h3>
      <p className="text-sm text-soft">{formatDateRangeLabel(dates.map(dayAtNoon), t, language)}</p>
    </div>
  )
}
