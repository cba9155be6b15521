/*
 * Holds the pages of the welcome as plain data, one list for the phone and one for the desk, with
 * translation keys in place of texts. The component that draws them translates the keys, picks the
 * lead of each line and leaves out lines whose condition fails. Conditions are functions, so they
 * are asked at drawing time with the contexts of that moment, not when the lists are built. The
 * order within the lists is the order on screen.
 */
import type { ParseKeys } from 'i18next'
import {
  CalendarDays,
  Clock,
  Flame,
  Goal,
  House,
  Inbox,
  Keyboard,
  ListChecks,
  type LucideIcon,
  NotebookPen,
  Search,
  Settings,
  Sparkles,
  Tag,
  Target,
  Trash2,
} from 'lucide-react'
import type { Contexts } from '../../core'
import { isNativeShell } from '../../platform/bridges'
import { canPickFolder } from '../../platform/folders'

// What the welcome tells. A feature adds its line when it can be used.

export interface WelcomeLine {
  /**
   * Serves as the React key of its line as well, so no two lines of a step may share it.
   */
  text: ParseKeys
  /** Told apart from the text, as a name or a key. */
  name?: ParseKeys
  /** Goes on with the list that the text begins. */
  more?: ParseKeys
  /**
   * Shown as it stands, without translation. It takes precedence over `Icon`, so a line that has
   * both shows the key.
   */
  keyCap?: string
  /** Stands before the line, in place of a dot. */
  Icon?: LucideIcon
  /** The icons of the controls of which the line speaks. */
  icons?: LucideIcon[]
  /** Whether there is what it speaks of; always, if left out. */
  when?(contexts: Contexts): boolean
}

/**
 * One page between the greeting and the closing page. A step has no condition of its own: even if
 * all its lines were left out, its page and its dot would remain, so the number of pages does not
 * depend on the contexts.
 */
export interface WelcomeStep {
  title: ParseKeys
  /**
   * Large, above the title; unlike the icon of a line, it is required.
   */
  Icon: LucideIcon
  /**
   * Stands under the title and, having no condition, is shown whenever it is given.
   */
  intro?: ParseKeys
  /**
   * Those whose `when` gives false are dropped on drawing; the others keep their order.
   */
  lines: WelcomeLine[]
  /**
   * Stands below the lines and can have a condition like theirs. The desk uses this for the hint
   * on data storage, which goes when an account takes over.
   */
  hint?: Pick<WelcomeLine, 'text' | 'when'>
}

/** The stores of some countries forbid it. */
const mayHaveAi: WelcomeLine['when'] = ({ feature }) => !feature.aiSuppressed

/** An account takes the place of every other sync, and of a store that is the browser's alone. */
const hasNoAccount: WelcomeLine['when'] = ({ sync }) => !sync.isCloudSyncResting

/**
 * Turns bare keys into lines with a dot and no condition: texts('a', 'b') gives [{ text: 'a' }, {
 * text: 'b' }]. It can be the whole list of a step or be spread between lines that need more,
 * which keeps the order as written.
 */
const texts = (...keys: ParseKeys[]): WelcomeLine[] => keys.map(text => ({ text }))

/** Between the greeting and the way into the planner. */
export const phoneSteps: WelcomeStep[] = [
  {
    title: 'onboarding.mobileZelvo',
    Icon: House,
    lines: [
      ...texts('onboarding.mobileZelvoSmartAgenda', 'onboarding.mobileZelvoAhead'),
      { text: 'onboarding.mobileZelvoProgress', icons: [ListChecks] },
      { text: 'onboarding.mobileZelvoSearch', icons: [Search, Tag] },
      { text: 'onboarding.mobileZelvoRecycleBin', icons: [Trash2] },
      { text: 'onboarding.mobileZelvoFocusMode', icons: [Target] },
    ],
  },
  {
    title: 'onboarding.mobileTimelineTitle',
    Icon: CalendarDays,
    lines: [
      ...texts(
        'onboarding.mobileTimelineSwipeRight',
        'onboarding.mobileTimelineSwipeLeft',
        'onboarding.mobileTimelineDrag',
        'onboarding.mobileTimelineExpand',
      ),
      { text: 'onboarding.mobileTimelineDailyNotes', Icon: NotebookPen },
    ],
  },
  {
    title: 'onboarding.mobileInboxTitle',
    Icon: Inbox,
    lines: texts(
      'onboarding.mobileInboxSwipeRight',
      'onboarding.mobileInboxSwipeLeft',
      'onboarding.mobileInboxAdd',
      'onboarding.mobileInboxPriority',
    ),
  },
  {
    title: 'onboarding.makeItYoursTitle',
    Icon: Flame,
    intro: 'onboarding.makeItYoursDesc',
    lines: [
      { text: 'onboarding.mobileFeatureRoutines', Icon: ListChecks },
      { text: 'onboarding.mobileFeatureHabits', Icon: Flame },
      { text: 'onboarding.mobileFeatureGoals', Icon: Goal },
      { text: 'onboarding.mobileFeatureAi', Icon: Sparkles, when: mayHaveAi },
    ],
  },
  {
    title: 'onboarding.mobileSettingsTitle',
    Icon: Settings,
    lines: [
      ...texts('onboarding.mobileSettingsToggles', 'onboarding.mobileSettingsCalendars'),
      { text: 'onboarding.mobileSettingsCloudSync', when: hasNoAccount },
      ...texts(
        'onboarding.mobileSettingsBackup',
        'onboarding.mobileSettingsNotifications',
        'onboarding.mobileSettingsZelvoApps',
      ),
      { text: 'onboarding.mobileSettingsObsidian', when: () => isNativeShell() || canPickFolder() },
      { text: 'onboarding.mobileSettingsMultiUser', when: hasNoAccount },
    ],
  },
]

/**
 * Tested once, when the module is loaded, since deskSteps below is built then and needs it for the
 * undo and redo keys. "MacIntel" matches and gives ⌘Z / ⌘⇧Z, while "Win32" does not and gives
 * Ctrl+Z / Ctrl+Y.
 */
const isApple = /Mac|iPhone|iPad/.test(navigator.platform)

/**
 * Six steps, hence eight pages with the greeting and the closing page; the phone has five and
 * seven. Here lines often carry a `name`, which is drawn in bold with a colon before the text. The
 * line on dark and light mode uses `more` instead, so its two texts are joined as a list.
 */
export const deskSteps: WelcomeStep[] = [
  {
    title: 'onboarding.layoutTitle',
    Icon: CalendarDays,
    lines: [
      { name: 'onboarding.zelvoSection', text: 'onboarding.zelvoSectionDesc' },
      { name: 'onboarding.inboxSection', text: 'onboarding.inboxSectionDesc' },
      { name: 'onboarding.timelineSection', text: 'onboarding.timelineSectionDesc' },
    ],
  },
  {
    title: 'onboarding.interactingTitle',
    Icon: Clock,
    lines: texts(
      'onboarding.interactingClickTimeline',
      'onboarding.interactingClickDateHeader',
      'onboarding.interactingDragFromInbox',
      'onboarding.interactingDragResize',
      'onboarding.interactingRepeat',
      'onboarding.interactingEdit',
      'onboarding.interactingNotes',
      'onboarding.interactingDailyNotes',
      'onboarding.interactingFocusMode',
      'onboarding.interactingFrames',
    ),
  },
  {
    title: 'onboarding.spotlightTitle',
    Icon: Search,
    lines: texts(
      'onboarding.spotlightDesc',
      'onboarding.spotlightFilter',
      'onboarding.spotlightSummary',
      'onboarding.weeklyReviewDesc',
    ),
  },
  {
    title: 'onboarding.shortcutsTitle',
    Icon: Keyboard,
    lines: [
      { keyCap: 'N', text: 'onboarding.shortcutNewScheduled' },
      { keyCap: 'I', text: 'onboarding.shortcutNewInbox' },
      { keyCap: 'T', text: 'onboarding.shortcutToday' },
      { keyCap: '← / →', text: 'onboarding.shortcutPrevNextDay' },
      { keyCap: isApple ? '⌘Z / ⌘⇧Z' : 'Ctrl+Z / Ctrl+Y', text: 'onboarding.shortcutUndoRedo' },
    ],
    hint: { text: 'onboarding.shortcutHint' },
  },
  {
    title: 'onboarding.settingsSyncTitle',
    Icon: Settings,
    lines: [
      { name: 'onboarding.calendarSync', text: 'onboarding.calendarSyncDesc' },
      { name: 'onboarding.cloudSync', text: 'onboarding.cloudSyncDesc', when: hasNoAccount },
      { text: 'onboarding.darkLightMode', more: 'onboarding.darkLightModeDesc' },
    ],
    hint: { text: 'onboarding.dataStorageHint', when: hasNoAccount },
  },
  {
    title: 'onboarding.makeItYoursTitle',
    Icon: Flame,
    intro: 'onboarding.makeItYoursDesc',
    lines: [
      { name: 'onboarding.routinesFeature', text: 'onboarding.routinesFeatureDesc' },
      { name: 'onboarding.habitsFeature', text: 'onboarding.habitsFeatureDesc' },
      { name: 'onboarding.goalsFeature', text: 'onboarding.goalsFeatureDesc' },
      { name: 'onboarding.aiFeatures', text: 'onboarding.aiFeaturesDesc', when: mayHaveAi },
    ],
  },
]
