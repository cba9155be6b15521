/*
 * Lets the user edit the follow-up tag: the value comes from the app context, and useCommittedText
 * receives the setter and supplies the field's props.
 */
import { useAppContext } from '../../core'
import { normalizeFollowUpTag } from '../../tasks'
import { TextField } from '../../ui/TextField'
import { useCommittedText } from '../../ui/useCommittedText'
import { useTranslation } from '../../ui/useTranslation'
import { SettingsGroup } from '../SettingsGroup'
import type { SettingsPlace } from '../settingsPage'

export function FollowUpTag({ place }: { place: SettingsPlace }) {
  const { t } = useTranslation()
  const { followUpTag, setFollowUpTag } = useAppContext()
  // A # is put in front for display, so a tag stored as later shows as #later. An empty tag stays
  // empty, without a lone #. The last argument tests whether anything is left of the text after
  // normalizing.
  const field = useCommittedText(
    followUpTag && `#${followUpTag}`,
    setFollowUpTag,
    text => normalizeFollowUpTag(text) !== '',
  )
  return (
    <SettingsGroup title={t('followUp.settingTitle')}>
      <TextField
        id={place === 'phone' ? 'follow-up-tag-mobile' : 'follow-up-tag'}
        label={t('followUp.settingLabel')}
        placeholder={t('followUp.settingPlaceholder')}
        hint={t('followUp.settingHint')}
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
        {...field}
      />
    </SettingsGroup>
  )
}
