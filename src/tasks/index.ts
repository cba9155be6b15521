export type { AgendaItem, NowMarker, TomorrowPreview } from './agenda'
export type { DailyNote, DailyNotes } from './dailyNotes'
export {
  type CalendarFeed,
  isFeedItem,
  isUrlFeedEvent,
  type PrimaryFeedMeta,
  parseFeeds,
  parsePrimaryFeedMeta,
} from './feedSettings'
export { isImportedEvent, normalizeFollowUpTag } from './followUp'
export { locateTask, type OverdueItem, type VisibilityTest } from './lookup'
export {
  hasNotesContent,
  notesAreLink,
  notesArePhone,
  notesLinkTarget,
  onlySubtasks,
  openNotesLink,
  titleOnlyWikiLink,
} from './notesLinks'
export { localizeNoteText, retranslateTemplate, translatedNoteTemplate } from './noteTemplate'
export { groupProjectsByGoal, isProjectStalled } from './projectTasks'
export type { NewTask, TitleChip } from './quickEntry/draft'
export type { Suggestion } from './quickEntry/suggestions'
export { formatClock12 } from './quickEntry/words'
export type {
  BucketId,
  EnergyKind,
  RecurrenceRule,
  RecurringOccurrence,
  RecurringTask,
  RecycleBinEntry,
  Subtask,
  Task,
  TaskId,
  TaskLists,
  TaskPriority,
  TombstoneMap,
} from './records'
export {
  expandRecurrence,
  nextOccurrenceDate,
  parseRecurringId,
  type Repetition,
  recurringOccurrence,
} from './recurrence'
export { formatRecurrenceLabel } from './recurrenceLabels'
export { hasId, toPlannedRecord, withException, withScheduledTask, withSeries, withTaskInInbox } from './taskChanges'
export { taskEnergyOf } from './taskEnergy'
export type { SyncNotification } from './tasksInput'
export {
  isMainInboxTask,
  moveStamp,
  restoredRecord,
  stripBucket,
  toBinEntry,
  toDayRecord,
  toInboxRecord,
} from './taskTransforms'
export { deletedTaskIdsKey, taskTombstone } from './tombstones'
export { useTasks } from './useTasks'
