import { useEffect } from 'react'
import { useAppContext, useFeatureContext } from '../core'
import { identityOf, presentUsers } from '../household'
import { Button } from '../ui/Button'
import { ChoiceBar } from '../ui/ChoiceBar'
import { useTranslation } from '../ui/useTranslation'

interface HouseholdBarProps {
  /** Before the names of the users. */
  label: string
  hint: string
  claimLabel: string
  hasUnowned: boolean
  /** One step of undo. */
  onClaim(owner: string): void
}

/** For whatever holds such a bar: what is made elsewhere belongs to the user of this device again. */
export function useLookEnd() {
  const { setHrViewUserSyncId } = useFeatureContext()
  useEffect(() => () => setHrViewUserSyncId(null), [setHrViewUserSyncId])
}

/** Where several users share the planner: whose things are shown, and what becomes of those that nobody owns. */
export function HouseholdBar({ label, hint, claimLabel, hasUnowned, onClaim }: HouseholdBarProps) {
  const { t } = useTranslation()
  const { setUndoToast } = useAppContext()
  const { multiUserEnabled, isEverybodys, users, meUserSyncId, hrViewUserSyncId, setHrViewUserSyncId } =
    useFeatureContext()
  const present = presentUsers(users)
  if (!multiUserEnabled || isEverybodys || present.length === 0) return null
  function claim(owner: string) {
    onClaim(owner)
    setUndoToast({ message: t('settings.claimed'), actionable: true })
  }
  return (
    <>
      <div className="flex flex-wrap items-center gap-3">
        <span className="text-sm text-soft">{label}</span>
        <ChoiceBar
          label={label}
          look="chips"
          choices={present.map(user => ({ value: identityOf(user), label: user.name }))}
          value={hrViewUserSyncId}
          onChange={setHrViewUserSyncId}
        />
      </div>
      {hasUnowned && meUserSyncId && hrViewUserSyncId === meUserSyncId && (
        <div className="flex flex-wrap items-center justify-end gap-2 rounded-md bg-accent-well py-1 pr-1 pl-4 text-sm">
          <div className="min-w-50 grow basis-0 py-2">
            <p>{hint}</p>
            <p className="text-soft">{t('settings.claimEffect')}</p>
          </div>
          <Button look="text" onClick={() => claim(meUserSyncId)}>
            {claimLabel}
          </Button>
        </div>
      )}
    </>
  )
}
