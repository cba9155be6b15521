import { fetchedScreen } from '../../core'

/** Whoever never plans with a model never fetches it. */
export const SmartSchedulePanel = fetchedScreen(() => import('./SmartSchedulePanel'), 'SmartSchedulePanel')
