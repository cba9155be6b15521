/*
 * Welcomes a new user with a choice of interests, shown once the data is loaded and until the
 * profile is marked as onboarded. Each tap on a category is stored at once through `store`, so the
 * closing buttons have no selection to hand over. Leaving by any of them marks the profile as
 * onboarded and also hides the dialog locally.
 */
import { Check } from 'lucide-react'
import { useState } from 'react'
import { useAppContext } from '../../core'
import { Button } from '../../ui/Button'
import { shellCategories } from '../calmRecords'
import { PlannerDialog } from '../controls/PlannerDialog'
import { ClassicLink } from '../frame/ClassicLink'
import { useCalm } from '../useCalm'
import { notSavedText } from '../useStoredState'

/** The first thing that a new user sees: it asks for interests, and adds nothing that nobody asked for. */
export function OnboardingDialog() {
  const { dataLoaded } = useAppContext()
  const { profile, setProfile, showShellToast } = useCalm()
  // A store without room must not lock anybody out of the page from which they export a backup.
  const [isLeft, setLeft] = useState(false)
  // Before the data is loaded, `onboarded` may not yet be the stored value, and the dialog could
  // flash up for somebody who has long finished it.
  if (!dataLoaded || profile.onboarded || isLeft) return null

  const store = (fields: Partial<typeof profile>) => {
    // The fields are merged into the latest profile, so a tap on an interest leaves the rest as it
    // is.
    if (!setProfile(latest => ({ ...latest, ...fields }))) showShellToast(notSavedText)
    // This runs even if the store refused the write; the dialog then stays away as long as the
    // component is mounted.
    if (fields.onboarded) setLeft(true)
  }
  const finish = () => store({ onboarded: true, updatedAt: new Date().toISOString() })
  return (
    <PlannerDialog title="你想把时间留给什么？" closeLabel="关闭" onClose={() => store({ onboarded: true })}>
      <p className="text-soft">选几个方向就好。它们不会给你塞入任务，之后随时能改。</p>
      <div className="my-5 grid grid-cols-2 gap-3">
        {shellCategories.map(({ id, label, symbol }) => {
          const isChosen = profile.interests.includes(id)
          // A new pick goes to the end and a second tap removes it: from ['a', 'b'], a tap on 'a'
          // leaves ['b']. The order matters, since the plan form proposes the first interest as
          // its category.
          const interests = isChosen ? profile.interests.filter(other => other !== id) : [...profile.interests, id]
          return (
            <button
              key={id}
              type="button"
              aria-pressed={isChosen}
              onClick={() => store({ interests })}
              className="flex min-h-16 items-center gap-2 rounded-md border px-2.5 text-left whitespace-nowrap min-[22rem]:gap-3 min-[22rem]:px-4 transition-colors hover:bg-well aria-pressed:border-accent aria-pressed:bg-accent-well"
            >
              <span aria-hidden className="w-7 text-center text-xl">
                {symbol}
              </span>
              <span className="grow">{label}</span>
              {isChosen && <Check size={18} className="text-accent" aria-hidden />}
            </button>
          )
        })}
      </div>
      <div className="grid gap-1">
        <Button look="primary" onClick={finish}>
          开始我的日计划
        </Button>
        <Button look="text" onClick={finish}>
          先跳过，空白开始
        </Button>
        <ClassicLink />
      </div>
    </PlannerDialog>
  )
}
