import type { ReactNode } from 'react'
import { AppRest, FeatureRest, SyncRest } from './contexts'

const withoutNotes = { expandedNotesTaskId: null }

interface RestingSpaceProps {
  isResting: boolean
  children: ReactNode
}

/** One of several spaces of which the others lie hidden: nothing changes in these, and what is opened opens here only. */
export const RestingSpace = ({ isResting, children }: RestingSpaceProps) => (
  <AppRest isResting={isResting} whileResting={withoutNotes}>
    <SyncRest isResting={isResting}>
      <FeatureRest isResting={isResting}>{children}</FeatureRest>
    </SyncRest>
  </AppRest>
)
