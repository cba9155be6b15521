import { neglected, newPlanner } from '../planners'
import type { Scene } from '../scene'
import type { Bench } from '../tab'
import type { Line } from '../table'
import { briefing, schedule, spokenEdits, weekInsights } from './ai'
import { folderBackup } from './backup'
import { dialTick, restingDial } from './dial'
import { dragOverDay, dragOverWeek, fingerMove } from './dragging'
import { calmEdits, classicEdits, habitTaps, inboxEdits } from './editing'
import { eventFolder } from './eventFolder'
import { feedRefresh } from './feeds'
import { fileSync, folderSync } from './fileSync'
import { goalsEdits, goalsFilter, goalsTick } from './goals'
import { focusSecond, idleTick, inboxTick, phoneTick } from './idle'
import { toldChanges } from './intents'
import { languageChange } from './language'
import { loggedTicks, vaultNotes } from './largeVault'
import { bareLayout, calendarRead, parser, searchAlone, seriesWeek, weekDrawn } from './libraries'
import { createdTask, readWeek } from './mcp'
import { memory } from './memory'
import { calendarSteps, calmPages, scrolling } from './navigation'
import { openedReview, remindedTick } from './reminders'
import { rowSync } from './rowSync'
import { allTimeFigures, planAndDeed, pulledDo, recordedDays, recordedTicks } from './ruza'
import { start } from './start'
import { todoistWithNews, todoistWithoutNews } from './todoist'
import { barePage, editorNotes, editorTitle, quickAdd, search, settings } from './typing'
import { passWithNews, quietPass } from './vault'
import { vaultBridge } from './vaultBridge'

/** By the names that `--only` takes. */
export const rows: Record<string, (Scene | ((bench: Bench) => Promise<Line[]>))[]> = {
  start: [start('calm', '/'), start('classic', '/?layout=classic')],
  overdue: [start('classic, 1,500 overdue', '/?layout=classic', [newPlanner(), neglected()])],
  typing: [bareLayout, barePage, quickAdd, editorTitle, editorNotes],
  settings: [settings],
  language: [languageChange],
  edit: [classicEdits, inboxEdits],
  habits: [habitTaps],
  calm: [calmEdits, calmPages],
  drag: [dragOverDay, dragOverWeek],
  navigate: [calendarSteps],
  scroll: [scrolling],
  search: [search, searchAlone],
  tick: [idleTick, inboxTick],
  goals: [goalsEdits, goalsFilter, goalsTick],
  focus: [focusSecond],
  dial: [dialTick, restingDial],
  phone: [fingerMove, phoneTick],
  reminders: [remindedTick, openedReview],
  ruza: [recordedTicks, recordedDays, allTimeFigures],
  planAndDeed: [planAndDeed],
  pulledDo: [pulledDo],
  sync: [fileSync, folderSync],
  intents: [toldChanges],
  mcp: [readWeek, createdTask],
  rows: [rowSync],
  backup: [folderBackup],
  ai: [briefing, schedule, weekInsights],
  voice: [spokenEdits],
  memory: [memory],
  week: [weekDrawn(100, 0.5), weekDrawn(1000, 0.25)],
  parser: [parser],
  series: [seriesWeek],
  calendars: [calendarRead],
  feeds: [feedRefresh],
  events: [eventFolder],
  vault: [quietPass, passWithNews, vaultNotes, loggedTicks],
  bridge: [vaultBridge],
  todoist: [todoistWithoutNews, todoistWithNews],
}
