/*
 * Records two global hotkeys from the keys pressed in their fields. A press goes through hotkeyOf
 * to become text such as Ctrl+Space; store then saves it under the field's storage key, updates
 * the field and tells the desktop bridge, when there is one. Clearing takes the same path with an
 * empty string.
 */
import { useState } from 'react'
import { readChoice, storeChoice } from '../../core'
import { desktopBridge } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import { hotkeyOf } from '../hotkeys'
import { SettingsGroup } from '../SettingsGroup'

interface HotkeyFieldProps {
  label: string
  storageKey: string
  operation: 'setGlobalHotkey' | 'setMainWindowHotkey'
}

/** Takes the next combination that is pressed in it. */
function HotkeyField({ label, storageKey, operation }: HotkeyFieldProps) {
  const { t } = useTranslation()
  const [hotkey, setHotkey] = useState(() => readChoice(storageKey) ?? '')

  // An empty string means no hotkey: it is saved as null, while the field and the bridge get the
  // empty string itself.
  function store(next: string) {
    storeChoice(storageKey, next || null)
    setHotkey(next)
    desktopBridge()?.[operation]?.(next)
  }
  return (
    <TextField
      label={label}
      placeholder={t('settings.globalShortcutsPlaceholder')}
      readOnly
      value={hotkey}
      onKeyDown={event => {
        const pressed = hotkeyOf(event.nativeEvent)
        // Returning before preventDefault leaves a lone modifier, plain Tab and Escape with their
        // usual effect, so the keyboard can still leave the field.
        if (!pressed) return
        event.preventDefault()
        // Keeps handlers further up from acting on the same keys.
        event.stopPropagation()
        store(pressed)
        event.currentTarget.blur()
      }}
      end={
        hotkey && (
          <Button look="text" onClick={() => store('')}>
            {t('common.clear')}
          </Button>
        )
      }
    />
  )
}

/** Keys that the desktop shell hears while other programs are in front. */
export function GlobalShortcuts() {
  const { t } = useTranslation()
  return (
    <SettingsGroup title={t('settings.globalShortcuts')}>
      <HotkeyField label={t('settings.globalShortcutsHint')} storageKey="tl-tray-hotkey" operation="setGlobalHotkey" />
      <HotkeyField
        label={t('settings.globalShortcutsMainWindowHint')}
        storageKey="tl-main-window-hotkey"
        operation="setMainWindowHotkey"
      />
    </SettingsGroup>
  )
}
