import { createMembers } from '../core'
import type { NewTask } from '../tasks'

/** The task in the form, field by field: a key draws only what shows a field that it has changed. */
export const [NewTaskProvider, useNewTask] = createMembers<NewTask>('NewTaskContext')
