// What all apps of the family spell alike. A change here is a change of every one of them.

export const schemaVersion = 1

export const ownAppId = 'app.tolvane'
/** These name a sibling app in what came from there. */
export const lifeZelvoId = 'app.lifezelvo'
export const lastZelvoId = 'app.lastzelvo'

export const taskEntityType = 'task'
export const goalEntityType = 'goal'

export const taskEvents = ['completed', 'uncompleted', 'deleted', 'rescheduled', 'updated'] as const
export type TaskEvent = (typeof taskEvents)[number]

/** By their number in a task. */
export const priorityWords = ['none', 'low', 'medium', 'high'] as const

/** The day overview, which also stands for every name that is none of these. */
export const defaultTab = 'zelvo'
export const openTabs = [defaultTab, 'tolvane', 'timeline', 'inbox', 'routines', 'goals', 'settings'] as const
export type OpenTab = (typeof openTabs)[number]

/** Tells the keys of events from other keys that are made of the same root. */
export const eventKeyLabel = 'zelvo-intent-envelope'
