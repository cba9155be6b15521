import type { ParseKeys } from 'i18next'
import type { LucideIcon } from 'lucide-react'
import type { ComponentType } from 'react'
import type { Contexts } from '../core'
import type { MobileSettingsView, SettingsSectionKey } from './useSettingsScreens'

export type SettingsPlace = 'dialog' | 'phone'

/** A small sign beside a title. */
export interface SettingsMark {
  color: 'green' | 'blue' | 'red' | 'purple' | 'amber'
  /** Something goes on. */
  isBusy?: boolean
  /** What it says, in words. */
  label?: ParseKeys
}

/** What a feature adds to the settings: one row in `app/shown/settingsPages.tsx`. */
export interface SettingsPage {
  title: ParseKeys
  Icon: LucideIcon
  /** Whether this window has it; always, if left out. */
  when?(contexts: Contexts): unknown
  mark?(contexts: Contexts): SettingsMark | null
  /** Draws the sign itself, where the contexts know nothing of it. */
  Mark?: ComponentType
  /** Where it stands in the dialog, as a section that opens. */
  section?: SettingsSectionKey
  /** Where it stands on the phone, as a page of its own. */
  phone?: {
    view: Exclude<MobileSettingsView, 'main' | 'app'>
    group?: 'sync' | 'more'
    /** The page then stands among the tiles, which may tell whether a feature is on. */
    tile?(contexts: Contexts): { label: ParseKeys; isOn?: boolean }
  }
  /** Fetched when it is first opened. */
  Page: ComponentType<{ place: SettingsPlace }>
}
