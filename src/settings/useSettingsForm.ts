import { useLayoutEffect, useState } from 'react'
import type { SharedSetter } from '../core'

interface SettingsFormInput {
  isMobile: boolean
  setShowSettings: SharedSetter<boolean>
  setMobileActiveTab: { (tab: 'tolvane' | 'settings'): void; now(): string }
}

/** The settings are a dialog in a wide window and a tab in a narrow one: who drags it from one to the other keeps them open. */
export function useSettingsForm({ isMobile, setShowSettings, setMobileActiveTab }: SettingsFormInput) {
  const [memory] = useState({ isMobile })
  useLayoutEffect(() => {
    if (memory.isMobile === isMobile) return
    memory.isMobile = isMobile
    const isOpen = isMobile ? setShowSettings.now() : setMobileActiveTab.now() === 'settings'
    if (!isOpen) return
    setShowSettings(!isMobile)
    setMobileActiveTab(isMobile ? 'settings' : 'tolvane')
  }, [isMobile, setShowSettings, setMobileActiveTab, memory])
}
