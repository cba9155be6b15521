/*
 * Draws the agenda's two text lines that are not items: the free time ahead of the present moment,
 * and the message that closes the day. Both take their clock time from the shared agenda marker in
 * the app context and go through the same list item, so they must stand inside a list. Whether
 * either is shown is up to the caller.
 */
import type { ReactNode } from 'react'
import { FrameNudgeButton } from '../../ai'
import { useAppContext } from '../../core'
import { formatDuration } from '../../lib/durationText'
import { useTranslation } from '../../ui/useTranslation'
import { closingMessage } from './agendaSections'

interface MarkerProps {
  color: string
  hint: ReactNode
  children: string
}

/**
 * The text class in color also paints the bar, through bg-current.
 */
const Marker = ({ color, hint, children }: MarkerProps) => (
  <li className={`flex gap-2.5 py-1.5 pl-2 text-sm/5 font-medium ${color}`}>
    <span className="w-1 shrink-0 rounded-full bg-current" />
    <span>
      {children}
      {hint && <em className="block text-xs/5 font-normal">{hint}</em>}
    </span>
  </li>
)

/** The present moment among the items, and how much free time lies ahead. */
export function NowMarker() {
  const { t } = useTranslation()
  const { agendaNowMarker, formatTime } = useAppContext()
  const { nowTimeStr, gapMinutes, inboxCount, showNudge } = agendaNowMarker
  // False with an empty inbox, and the marker then leaves out its second line.
  const inboxHint = inboxCount > 0 && (
    <>
      {t('app.maybeTackleInbox')}
      {showNudge && <FrameNudgeButton />}
    </>
  )
  // A short gap replaces the inbox hint, and the nudge button with it: 29 minutes call for getting
  // ready, 30 can still point to the inbox.
  return (
    <Marker color="text-red" hint={gapMinutes < 30 ? t('app.getReadyToBeProductive') : inboxHint}>
      {t('zelvo.freeTimeMessage', { time: formatTime(nowTimeStr), duration: formatDuration(gapMinutes, t) })}
    </Marker>
  )
}

/**
 * The keys must cover the colours that closingMessage can return.
 */
const closingColors = { blue: 'text-accent', green: 'text-green', yellow: 'text-gold' }

/** Once nothing is left of the day. */
export function ClosingMessage() {
  const { t } = useTranslation()
  const { agendaNowMarker, formatTime, thisMinute } = useAppContext()
  const { key, color } = closingMessage(thisMinute)
  return (
    <Marker color={closingColors[color]} hint={t(key)}>
      {t('zelvo.allDoneMessage', { time: formatTime(agendaNowMarker.nowTimeStr) })}
    </Marker>
  )
}
