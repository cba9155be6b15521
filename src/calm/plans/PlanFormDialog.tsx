/*
 * Shows the form that adds a yearly goal or a monthly plan, with `kind` deciding the texts and
 * whether a goal can be chosen. The fields come from `useKeptFields`, which falls back on defaults
 * built from the selected day and the profile. On submit the texts become plan values for
 * `submitPlanForm`, and its boolean answer decides whether the kept fields are ended.
 */
import { useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { Labelled } from '../../ui/Labelled'
import { SelectField } from '../../ui/SelectField'
import { TextField } from '../../ui/TextField'
import { shellCategories } from '../calmRecords'
import { dateField, nameField, useKeptFields, withTexts } from '../controls/forms'
import { priorityChoices } from '../controls/priorityChoices'
import { TextArea } from '../controls/TextArea'
import { UnsavedNotice } from '../controls/UnsavedNotice'
import { CalmModal } from '../frame/CalmModal'
import type { DialogProps } from '../screen'
import { useCalm } from '../useCalm'
import { lastDayOfPeriod } from './planChanges'
import { useCalmPlans } from './useCalmPlans'

const categories = shellCategories.map(({ id, symbol, label }) => ({ value: id, label: `${symbol} ${label}` }))

export function PlanFormDialog({ kind, goalId }: DialogProps<'plan'>) {
  const { goals, isVisibleForUser } = useFeatureContext()
  const { profile, selectedDay } = useCalm()
  const { submitPlanForm } = useCalmPlans()
  const isGoal = kind === 'year'

  // The key sets the forms apart by kind and goal, so `monthPlan:g1` and `monthPlan:new` do not
  // share what was typed. The date starts at the end of the period: with 2024-02-10 selected, a
  // month proposes 2024-02-29 and a year 2024-12-31.
  const { field, isLeftOver, drop, end } = useKeptFields(`${kind}Plan:${goalId ?? 'new'}`, () => ({
    title: '',
    description: '',
    date: lastDayOfPeriod(kind, selectedDay),
    category: profile.interests[0] ?? 'other',
    priority: '2',
    goalId: goalId ?? '',
  }))

  const submit = withTexts(textOf => {
    // The form holds texts, so the priority '2' becomes the number 2 here. An empty `goalId` is
    // left out later by `planFields`.
    const isSaved = submitPlanForm(kind, {
      title: textOf('title'),
      description: textOf('description'),
      targetDate: textOf('date'),
      category: textOf('category'),
      priority: Number(textOf('priority')),
      goalId: textOf('goalId'),
    })
    // After a failed save the dialog stays open for another try, so the fields may be ended only
    // once the plan is kept.
    if (isSaved) end()
  })

  return (
    <CalmModal title={isGoal ? '添加年度目标' : '添加月度计划'}>
      <form onSubmit={submit} className="grid grid-cols-1 gap-4">
        {isLeftOver && <UnsavedNotice onDrop={drop} />}
        <TextField
          {...field('title')}
          label="名称"
          {...nameField}
          maxLength={120}
          placeholder={isGoal ? '例如：更健康地生活' : '例如：这个月读完一本书'}
        />
        <div className="grid field-columns gap-3">
          <SelectField {...field('category')} label="分类" choices={categories} />
          <SelectField {...field('priority')} label="优先级" choices={priorityChoices} />
        </div>
        <TextField {...dateField} {...field('date')} label="希望完成的日期" required />
        {!isGoal && (
          <SelectField
            {...field('goalId')}
            label="对应年度目标"
            choices={[
              { value: '', label: '独立计划' },
              ...goals
                .filter(goal => goal.status !== 'archived' && isVisibleForUser(goal))
                .map(goal => ({ value: goal.id, label: goal.title })),
            ]}
          />
        )}
        <Labelled label="补充说明">
          <TextArea {...field('description')} rows={3} maxLength={3000} className="max-h-60 min-h-24" />
        </Labelled>
        <Button type="submit" look="primary" className="mt-2">
          保存{isGoal ? '目标' : '计划'}
        </Button>
      </form>
    </CalmModal>
  )
}
