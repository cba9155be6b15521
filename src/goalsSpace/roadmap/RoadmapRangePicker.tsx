/*
 * Offers the ranges of the roadmap model as a choice and passes on the key of the one picked; the
 * parent keeps the value.
 */
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useTranslation } from '../../ui/useTranslation'
import { type RoadmapRange, roadmapRanges } from './roadmapModel'

interface RoadmapRangePickerProps {
  value: RoadmapRange
  onChange(range: RoadmapRange): void
}

export function RoadmapRangePicker({ value, onChange }: RoadmapRangePickerProps) {
  const { t } = useTranslation()
  // From 12 months on, the name counts years: 24 becomes 2. This gives whole numbers only while
  // longer ranges are multiples of 12.
  const nameOf = (months: number) =>
    months < 12 ? t('goals.rangeMonthsShort', { count: months }) : t('goals.rangeYearsShort', { count: months / 12 })
  return (
    <div className="flex flex-wrap items-center gap-x-2">
      <span className="text-sm text-soft">{t('goals.range')}</span>
      <ChoiceBar
        label={t('goals.range')}
        choices={roadmapRanges.map(({ key, months }) => ({ value: key, label: nameOf(months) }))}
        value={value}
        onChange={onChange}
      />
    </div>
  )
}
