/*
 * Changes the rule or the end of a series as seen from one of its days, or takes that day out as a
 * task of its own. editingRecurrenceTaskId holds the day's id, from which the series and the date
 * are found. There is no draft: each choice is applied at once with the id of the series and the
 * date of the day, and the dialog then shows the changed series. The button at the foot therefore
 * just closes.
 */
import { Check } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { hasId, parseRecurringId, recurrenceChoices, recurringOccurrence, ruleSeenFrom } from '../../tasks'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { TitleText } from '../../ui/TitleText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { MenuRow } from '../fields/FieldMenu'
import { RecurrenceEnds } from '../fields/RecurrenceEnds'
import { patternOf, sameRule, withPreset } from '../recurrenceRules'
import { useBackOnPhone } from '../useBackOnPhone'

/** Changes how a series repeats, from one of its days. */
export function EditRecurrenceModal() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { editingRecurrenceTaskId, setEditingRecurrenceTaskId, recurringTasks } = useAppContext()
  const { convertToRegularTask, updateRecurrencePattern, updateRecurrenceEndCondition } = useAppContext()
  const { openMobileEditTask } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  const close = () => setEditingRecurrenceTaskId(null)
  // The month for its end date lies on the same level.
  useBackOnPhone('tlEditRecurrence', close, '.z-\\[90\\] ~ .z-\\[90\\]')
  const occurrence = parseRecurringId(editingRecurrenceTaskId)
  const series = recurringTasks.find(hasId(occurrence?.templateId))
  // The dialog also vanishes when its series is deleted meanwhile. The test for null narrows the
  // type, as convertToRegularTask below is given this id.
  if (!occurrence || !series || editingRecurrenceTaskId === null) return null

  // Of somebody else's series, only this day is the user's.
  if (!isVisibleForUser(series)) {
    const day = recurringOccurrence(series, occurrence.dateStr)
    return (
      <Dialog level={90} title={t('modal.editRecurrenceTitle')} closeLabel={t('common.close')} onClose={close}>
        <MenuRow
          onClick={() => {
            close()
            openMobileEditTask(day)
          }}
        >
          {t('modal.deleteThisOccurrence')}
        </MenuRow>
      </Dialog>
    )
  }
  const { id } = series
  // The tick, the end date and the first day below all come from this view of the rule, not from
  // series.recurrence, so that they agree with the day from which it is changed.
  const rule = ruleSeenFrom(occurrence.dateStr, series.recurrence)
  // Without an end date the empty value passes through, and dateText below falls back to the
  // general words. Noon keeps the formatted day clear of midnight.
  const endDate = rule.endDate && formatDateForLocale(dayAtNoon(rule.endDate), { dateStyle: 'medium' }, language)
  return (
    <Dialog level={90} title={t('modal.editRecurrenceTitle')} closeLabel={t('common.close')} onClose={close}>
      <p className="-mt-2 border-b pb-3 text-soft wrap-anywhere">
        <TitleText title={series.title} />
      </p>
      <div className="-mx-3 mt-2">
        <MenuRow
          onClick={() => {
            // Takes the whole id of the day, unlike the updates below, which take the series and
            // the date apart.
            convertToRegularTask(editingRecurrenceTaskId)
            close()
          }}
        >
          {t('modal.convertToRegular')}
        </MenuRow>
        {recurrenceChoices(occurrence.dateStr, t, language).map(({ label, value }) => {
          // The choice without a rule has null as its value, is never ticked and draws no row, as
          // "value &&" ends there; the row above does its work. For the others, withPreset
          // combines the preset with the present rule, and the bare preset is used if it returns
          // nothing.
          const isChosen = value !== null && sameRule(value, patternOf(rule))
          return (
            value && (
              <MenuRow
                key={label}
                isChosen={isChosen}
                onClick={() => updateRecurrencePattern(id, occurrence.dateStr, withPreset(value, rule) ?? value)}
              >
                <span className="grow">{label}</span>
                {isChosen && <Check size={18} />}
              </MenuRow>
            )
          )
        })}
      </div>
      <h3 className="mt-4 mb-1 text-sm text-soft">{t('task.recurrenceEnds')}</h3>
      <RecurrenceEnds
        label={t('task.recurrenceEnds')}
        rule={rule}
        firstDay={rule.startDate}
        dateText={endDate || t('recurrence.onDate')}
        onChange={end => updateRecurrenceEndCondition(id, occurrence.dateStr, end)}
      />
      <Button look="primary" className="mt-6 w-full" onClick={close}>
        {t('common.done')}
      </Button>
    </Dialog>
  )
}
