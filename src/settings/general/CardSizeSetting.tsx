/*
 * Offers the card sizes of the goals module as a segmented choice and stores the pick in the app
 * context. The sizes come from spaceCardSizes alone, so an entry added there appears here without
 * a change.
 */
import { useAppContext } from '../../core'
import { spaceCardSizes } from '../../goals'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useTranslation } from '../../ui/useTranslation'
import { SettingsGroup } from '../SettingsGroup'

/** How large the cards of the goals space are. */
export function CardSizeSetting() {
  const { t } = useTranslation()
  const { spaceCardSize, setSpaceCardSize } = useAppContext()
  return (
    <SettingsGroup title={t('cardSize.label')} hint={t('cardSize.hint')}>
      <ChoiceBar
        look="segments"
        label={t('cardSize.label')}
        choices={spaceCardSizes.map(({ id, labelKey }) => ({ value: id, label: t(labelKey) }))}
        value={spaceCardSize}
        onChange={setSpaceCardSize}
      />
    </SettingsGroup>
  )
}
