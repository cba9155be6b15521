/*
 * Offers a button for each present person and one for everybody, and passes on the identity of the
 * person, or null for everybody. It keeps no state and doesn't hide itself, so whoever renders it
 * decides when the question is over.
 */
import { useFeatureContext } from '../core'
import { Button } from '../ui/Button'
import { useTranslation } from '../ui/useTranslation'
import { identityOf, presentUsers } from './roster'

/** Asks who uses this device, where something waits for the answer. */
export function DeviceQuestion() {
  const { t } = useTranslation()
  const { users, answerWhoseDevice } = useFeatureContext()
  return (
    <div className="grid gap-2">
      <p className="font-medium">{t('settings.whoUsesDevice')}</p>
      <div className="flex flex-wrap gap-2">
        {presentUsers(users).map(user => (
          <Button key={identityOf(user)} onClick={() => answerWhoseDevice(identityOf(user))}>
            {user.name}
          </Button>
        ))}
        <Button onClick={() => answerWhoseDevice(null)}>{t('settings.everybody')}</Button>
      </div>
    </div>
  )
}
