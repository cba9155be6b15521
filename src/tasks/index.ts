export { type DailyNote, type DailyNotes, dailyNotesKind, dailyNoteText, hasNoteText } from './dailyNotes'
export { assignScopeOf, newRecord, withNewRecord } from './editorSave'
export {
  type CalendarFeed,
  exportAddress,
  feedKind,
  feedListForSync,
  fetchableAddress,
  isCalendarText,
  isFeedItem,
  isFetched,
  isFileImportOfKind,
  isMovable,
  newFeedId,
  type PrimaryFeedMeta,
  parsePrimaryFeedMeta,
  primaryFeedId,
  replaceFeedItems,
  splitFeedList,
  unlessChanged,
  withFeedCredentials,
  withoutFeedCredentials,
} from './feedSettings'
export {
  canFollowUp,
  completionDateOf,
  type FollowUpOptions,
  followUpTaskDraft,
  isEditable,
  isImportedEvent,
  normalizeFollowUpTag,
} from './followUp'
export { keepTitle, wasRenamed, withLostTitle } from './lineTitles'
export { listWriter, nothingDeleted } from './listWriter'
export {
  collectOverdueItems,
  deadlineTasksForDate,
  inProjectTest,
  type LocatedTask,
  locateTask,
  type OverdueItem,
  openInboxTasks,
} from './lookup'
export {
  cardKey,
  firstId,
  followNewIds,
  formerIds,
  giveNewIds,
  listWithNewIds,
  presentId,
  useFollowedId,
  withNewIds,
} from './newIds'
export {
  type ContinueStep,
  continueTomorrowAction,
  isRecurringItem,
  type NextStep,
  noNextStep,
  type PlannedSlot,
  plannedSlot,
  remainingDuration,
} from './nextStep'
export {
  firstNotesSection,
  hasNotesContent,
  notesAreLink,
  notesArePhone,
  notesLinkTarget,
  onlySubtasks,
  openNotesLink,
  titleOnlyWikiLink,
} from './notesLinks'
export {
  builtInNoteTemplate,
  localizeNoteText,
  retranslateTemplate,
  translatedNoteTemplate,
  withoutTemplate,
} from './noteTemplate'
export { endOnDay, partOnDay } from './overnight'
export { allOnOwnClock, onOwnClock } from './ownClock'
export { ownKey, partsOfKey } from './ownKeys'
export {
  everybodysReader,
  keptView,
  keyOfNote,
  type NotesReader,
  seenNotes,
  textBeside,
  withSeenNotes,
  writersOf,
} from './ownNotes'
export { type Plans, type PlansAccess, plansToChange, storePlans } from './plans'
export { mostUrgent, nextPriority, priorities, priorityAt, type TaskPriority } from './priorities'
export { draftNewProjectTask, newProjectId } from './projectOfTask'
export {
  appendCompletedTaskIds,
  projectCardRows,
  sendProjectTaskToBottom,
  sortByProjectOrder,
  topProjectOrder,
} from './projectTaskOrder'
export {
  collectNoteLinkUpdates,
  groupProjectsByGoal,
  isProjectStalled,
  reorderProjectTasks,
  resolveProjectReference,
} from './projectTasks'
export { withToggledProjectTask, withToggledTask } from './projectTaskToggle'
export { applySuggestion } from './quickEntry/completion'
export { firstSeriesDay, type NewTask, type TitleChip } from './quickEntry/draft'
export { parseNaturalLanguageSpans } from './quickEntry/parser'
export { parseTaskFromText, type TaskDraft } from './quickEntry/sentence'
export { type Suggestion, suggestTags } from './quickEntry/suggestions'
export { formatClock12, monthNames, weekdayNames } from './quickEntry/words'
export {
  type BucketId,
  type EnergyKind,
  type PlannedMoment,
  type RecurrenceRule,
  type RecurringOccurrence,
  type RecurringTask,
  type RecycleBinEntry,
  recurringTaskKind,
  recycleBinEntryKind,
  type Subtask,
  type Task,
  type TaskId,
  type TaskLists,
  type TodoistLink,
  type TombstoneMap,
  taskKind,
  type VisibilityTest,
} from './records'
export {
  completedDatesOf,
  dateToShow,
  expandRecurrence,
  expandRecurringForRange,
  parseRecurringId,
  recurringOccurrence,
  seriesOn,
  visibleDaysOf,
} from './recurrence'
export { formatRecurrenceLabel, recurrenceChoices } from './recurrenceLabels'
export { firstDateOf, type Repetition, ruleSeenFrom } from './ruleChanges'
export { selectInTitle } from './selectInTitle'
export { stampEachSeries } from './seriesStamps'
export { idOfMovedDay, sharedTaskId } from './sharedIds'
export {
  dayToPostponeTo,
  hasId,
  type ListAccess,
  type ListChanges,
  toPlannedRecord,
  withCopyInBin,
  withDay,
  withDeletedTask,
  withScheduledTask,
  withSeries,
  withTask,
  withTaskInInbox,
  withToggledCompletion,
} from './taskChanges'
export { taskEnergyOf } from './taskEnergy'
export {
  indexByDate,
  indexByProject,
  shownEventsOf,
  shownTasksOf,
  tasksOn,
  taskWithId,
  uncompleted,
  withoutShownEvents,
} from './taskIndex'
export {
  hasOwnWords,
  isMainInboxTask,
  moveOutOfBucket,
  moveStamp,
  outOfArchive,
  restoredRecord,
  stripBucket,
  toBinEntry,
  toDayRecord,
  toInboxRecord,
} from './taskTransforms'
export { withLaterTodoistNews, withTodoistNews } from './todoistNews'
export {
  deletedTaskIdsKey,
  deletedVaultKeysKey,
  recycleBinKey,
  scheduledTasksKey,
  storedRecords,
  taskTombstone,
} from './tombstones'
export { useDailyNotes } from './useDailyNotes'
export { useTasks } from './useTasks'
