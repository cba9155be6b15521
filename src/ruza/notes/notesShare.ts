/*
 * Keeps a share in React state and under a stored key, clamped both when read and when set, so
 * that neither a pull nor an odd stored text leads out of the limits.
 */
import { useState } from 'react'
import { readText } from '../../platform/localStore'
import { storePreference } from '../../views'

const key = 'tl-ruza-daily-note-share'
export const usualNotesShare = 0.55
export const notesShareLimits = [0.2, 0.8] as const

function clampNotesShare(share: number): number {
  const [least, most] = notesShareLimits
  // 0.9 becomes 0.8, while NaN and the infinities give the usual share.
  return Number.isFinite(share) ? Math.min(Math.max(share, least), most) : usualNotesShare
}

/**
 * Number(null) would be 0 and end as 0.2, so a missing value is made NaN.
 */
const storedShare = () => clampNotesShare(Number(readText(key) ?? Number.NaN))

/** How much of the sidebar's height the note of the day has. The device keeps it. */
export function useNotesShare(): [number, (share: number) => void] {
  const [share, setShare] = useState(storedShare)
  return [
    share,
    next => {
      const clamped = clampNotesShare(next)
      setShare(clamped)
      storePreference(key, String(Number(clamped.toFixed(3))))
    },
  ]
}
