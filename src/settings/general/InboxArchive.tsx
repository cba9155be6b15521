/*
 * Offers the number of days as a fixed list and writes the pick to the app context, where 0 stands
 * for never.
 */
import { useAppContext } from '../../core'
import { SelectField } from '../../ui/SelectField'
import { useTranslation } from '../../ui/useTranslation'
import { SettingsGroup } from '../SettingsGroup'

/** After how many days a done task leaves the inbox. */
export function InboxArchive() {
  const { t } = useTranslation()
  const { inboxAutoArchiveDays, setInboxAutoArchiveDays } = useAppContext()
  // The select hands back its value as text, so it is turned into a number before it is stored:
  // the text 14 becomes the number 14, the same type as the values of the choices.
  return (
    <SettingsGroup title={t('settings.inbox')}>
      <SelectField
        label={t('settings.inboxAutoArchive')}
        choices={[
          { value: 0, label: t('settings.inboxArchiveNever') },
          { value: 7, label: t('settings.inboxArchive7') },
          { value: 14, label: t('settings.inboxArchive14') },
          { value: 30, label: t('settings.inboxArchive30') },
          { value: 60, label: t('settings.inboxArchive60') },
        ]}
        value={inboxAutoArchiveDays}
        onChange={event => setInboxAutoArchiveDays(Number(event.target.value))}
      />
    </SettingsGroup>
  )
}
