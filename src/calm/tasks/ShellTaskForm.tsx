/*
 * Draws the dialog in which a task is added or edited. The values of the task fill a set of kept
 * fields, so that unsaved typing can be offered again when the form is next opened. Saving reads
 * the texts, turns the numbers back into numbers and hands them to saveShellTask together with the
 * task as it was before. Only a successful save ends the kept fields and calls onSaved.
 */
import { Trash2 } from 'lucide-react'
import { useFeatureContext } from '../../core'
import type { Task, TaskPriority } from '../../tasks'
import { Button } from '../../ui/Button'
import { Labelled } from '../../ui/Labelled'
import { SelectField } from '../../ui/SelectField'
import { TextField } from '../../ui/TextField'
import { dateField, nameField, useKeptFields, withOwnChoice, withTexts } from '../controls/forms'
import { priorityChoices } from '../controls/priorityChoices'
import { TextArea } from '../controls/TextArea'
import { UnsavedNotice } from '../controls/UnsavedNotice'
import { CalmModal } from '../frame/CalmModal'
import type { DialogProps } from '../screen'
import { useCalm } from '../useCalm'
import { chosenPlan, planFields } from './chosenPlan'
import { calmTaskValues } from './taskChanges'
import { useCalmTasks } from './useCalmTasks'

/**
 * toReversed makes a copy, which leaves the shared priorityChoices in their order for the other
 * places that use them.
 */
const priorities = [{ value: 0, label: '普通' }, ...priorityChoices.toReversed()]
/**
 * Also builds the choice for a duration outside the list: a task of 25 minutes gets an entry of
 * its own, so that saving does not change it.
 */
const minutesChoice = (minutes: number) => ({ value: minutes, label: `${minutes} 分钟` })
const durations = [15, 30, 45, 60, 90, 120].map(minutesChoice)

/**
 * Without a task the form adds one. The missing id is what tells the two cases apart, in the title
 * and in whether the delete button shows.
 */
export function ShellTaskForm({ task = {}, day, onSaved }: DialogProps<'task'>) {
  const { projects, isVisibleForUser } = useFeatureContext()
  const { selectedDay, isInboxOpen, today } = useCalm()
  const { saveShellTask, deleteCalmTask } = useCalmTasks()
  const opened = calmTaskValues(task)
  // A new task is kept by its plan, so drafts for two plans do not mix. Its date is the given day,
  // even an empty one, as ?? replaces only null and undefined. Without a day it is empty in the
  // inbox and the selected day elsewhere. Duration and priority become strings, as they are read
  // back as text.
  const { field, begunWith, isLeftOver, drop, callOff, end } = useKeptFields(
    // What was typed for a private plan is nobody else's.
    `task:${task.id ?? `new${task.projectId ?? ''}`}`,
    () => ({
      ...opened,
      date: opened.date || (day ?? (isInboxOpen ? '' : selectedDay)),
      duration: String(opened.duration),
      priority: String(opened.priority),
    }),
    chosenPlan(task, today),
  )
  // Archived and hidden plans are not offered, except the one the task already belongs to. Without
  // it the field could not show the present choice.
  const plans = projects
    .filter(project => (project.status !== 'archived' && isVisibleForUser(project)) || project.id === opened.projectId)
    .map(project => ({ value: project.id, label: project.title }))

  const save = withTexts(textOf => {
    // The notes come from begunWith and not from the task, so that the typed notes are set against
    // the text they started from.
    const before = { ...task, notes: begunWith.notes }
    const isSaved = saveShellTask(before, {
      title: textOf('title'),
      date: textOf('date'),
      deadline: textOf('deadline'),
      startTime: textOf('startTime'),
      duration: Number(textOf('duration')),
      priority: Number(textOf('priority')) as TaskPriority,
      projectId: textOf('projectId'),
      notes: textOf('notes'),
    })
    // A refused save leaves the form open, with the typed text still kept.
    if (!isSaved) return
    end()
    onSaved?.()
  })

  return (
    <CalmModal title={task.id ? '编辑待办' : '添加待办'} onCallOff={() => callOff(planFields)}>
      <form onSubmit={save} className="grid grid-cols-1 gap-4">
        {isLeftOver && <UnsavedNotice onDrop={drop} />}
        <TextField
          {...field('title')}
          label="要做什么"
          {...nameField}
          autoFocus
          maxLength={240}
          placeholder="例如：把作业的第一题写完"
        />
        <div className="grid field-columns gap-x-3 gap-y-4">
          <TextField {...dateField} {...field('date')} label="安排到哪一天" hint="留空就放进收件箱。" />
          <TextField {...dateField} {...field('deadline')} label="截止日期" />
          <TextField type="time" {...field('startTime')} label="开始时间（可选）" />
          <SelectField
            {...field('duration')}
            label="预计用时"
            choices={withOwnChoice(durations, minutesChoice(opened.duration))}
          />
          <SelectField {...field('priority')} label="优先级" choices={priorities} />
          <SelectField
            {...field('projectId')}
            label="属于哪个月度计划"
            choices={withOwnChoice([{ value: '', label: '独立待办' }, ...plans], {
              value: opened.projectId,
              label: '已不在的计划',
            })}
          />
        </div>
        <Labelled label="补充说明">
          <TextArea {...field('notes')} rows={3} maxLength={5000} className="max-h-60 min-h-24" />
        </Labelled>
        <Button type="submit" look="primary">
          保存待办
        </Button>
        {task.id !== undefined && (
          // What was typed is offered again if the task comes back.
          <Button look="danger" onClick={() => deleteCalmTask(task as Task)}>
            <Trash2 size={18} aria-hidden />
            放入回收站
          </Button>
        )}
      </form>
    </CalmModal>
  )
}
