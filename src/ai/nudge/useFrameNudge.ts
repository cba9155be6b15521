import { useEffect, useEffectEvent } from 'react'
import { i18n, pageParameters, useCommands } from '../../core'
import type { FrameInstance } from '../../lib/busyTime'
import { claim } from '../../platform/locks'
import { isTrayWindow } from '../../platform/trayWindow'
import { type AiConfig, isAiConfigured } from '../aiConfig'
import { mayAskAi } from '../useAiConfig'
import { useQuestion } from '../useQuestion'
import { type NudgeLists, type NudgeMoment, nudgeWindow } from './nudgeRules'

interface FrameNudgeInput extends NudgeLists, NudgeMoment {
  dataLoaded: boolean
  /** Others share the planner, and it is still to be said who uses this device. */
  isMeUnknown: boolean
  activeFrameForNudge: (FrameInstance & { minutesRemaining: number }) | null
  activeFrameNudgeKey: string
  frameNudgeDismissedKey: string
  aiConfig: AiConfig
  aiConfigNow(): AiConfig
}

/** The frames of each day for which this page has asked by itself. */
const nudgedFrames = new Set<string>()

/** The task that a model finds best for the running time frame. It is asked by itself, once for each frame. */
export function useFrameNudge(input: FrameNudgeInput) {
  const { activeFrameForNudge: frame, activeFrameNudgeKey: key, dataLoaded, thisMinute, aiConfig } = input
  const { question, ask, forget } = useQuestion(async () => {
    const window = nudgeWindow(input)
    if (!frame || !window) return null
    try {
      const { askForNudge } = await import('./askForNudge')
      const nudge = await askForNudge(frame, window, input, input.aiConfigNow())
      return nudge && { ...nudge, key }
    } catch {
      throw new Error(i18n.t('ai.errors.noSuggestion'))
    }
  })
  const commands = useCommands({
    generateFrameNudge() {
      forget()
      return ask()
    },
  })

  const nudge = useEffectEvent(async () => {
    // Each request costs money: one window asks, and only for somebody who can see the answer.
    if (!frame || nudgedFrames.has(key) || document.visibilityState === 'hidden') return
    nudgedFrames.add(key)
    forget()
    if (key === input.frameNudgeDismissedKey || !nudgeWindow(input)) return
    if (await claim(`tolvane-frame-nudge-${key}`, frame.minutesRemaining * 60_000)) await commands.generateFrameNudge()
  })
  const isMainWindow = pageParameters.layout === 'classic' && !isTrayWindow()
  // Else it might tell of what belongs to somebody else.
  const isOwnPlan = dataLoaded && !input.isMeUnknown
  const mayNudge = isOwnPlan && isMainWindow && mayAskAi(aiConfig, 'frameNudge') && isAiConfigured(aiConfig)
  useEffect(() => {
    if (mayNudge) nudge()
  }, [mayNudge, key, thisMinute])

  return { frameNudge: question, ...commands }
}
