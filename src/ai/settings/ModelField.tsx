import { secretsSealed, useFeatureContext, useWatched } from '../../core'
import { Button } from '../../ui/Button'
import { SelectField } from '../../ui/SelectField'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import type { AiModel } from '../aiConfig'
import { aiModelCatalog } from '../aiProviders'
import { fetchModelList } from '../providers/callAi'
import { useQuestion } from '../useQuestion'

const other = '__other__'

/** On a phone without the provider's own list. */
export function ModelField({ isShort }: { isShort: boolean }) {
  const { t } = useTranslation()
  const { aiConfig, setAiConfig } = useFeatureContext()
  const { provider, model } = aiConfig
  const setModel = (model: string) => setAiConfig(config => ({ ...config, model }))

  const catalog = aiModelCatalog[provider] ?? []
  const fetched = isShort ? undefined : aiConfig.modelLists?.[provider]
  const listed = fetched?.length ? fetched : catalog
  const isListed = listed.some(({ id }) => id === model)
  const recommended = listed === catalog && listed[0]
  const choices = listed.map(entry => ({
    value: entry.id,
    label: entry === recommended ? `${entry.label} (${t('settings.aiRecommended')})` : entry.label,
  }))
  const ownChoice = isShort ? { value: model, label: model } : { value: other, label: t('settings.aiModelOther') }
  const isTyped = listed.length === 0 || (!isShort && !isListed)
  return (
    <div className="grid grid-cols-1 gap-2">
      {listed.length > 0 && (
        <SelectField
          label={t('settings.aiModel')}
          choices={isShort && isListed ? choices : [...choices, ownChoice]}
          value={isListed || isShort ? model : other}
          onChange={({ target }) => setModel(target.value === other ? '' : target.value)}
        />
      )}
      {isTyped && (
        <TextField
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          label={t(listed.length > 0 ? 'settings.aiModelPlaceholder' : 'settings.aiModel')}
          placeholder={t('settings.aiModelPlaceholder')}
          value={model}
          onChange={({ target }) => setModel(target.value)}
        />
      )}
      {!isShort && <FetchModels />}
    </div>
  )
}

/** The list stays with its provider, also when another one is chosen meanwhile. */
function FetchModels() {
  const { t } = useTranslation()
  const { aiConfigNow, setAiConfig } = useFeatureContext()
  const { question, ask } = useQuestion(async (): Promise<AiModel[]> => {
    await secretsSealed()
    const config = aiConfigNow()
    const models = await fetchModelList(config)
    setAiConfig(({ modelLists, ...others }) => ({
      ...others,
      modelLists: { ...modelLists, [config.provider]: models },
    }))
    return models
  })
  const { isAsking, answer, error } = useWatched(question)
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <Button aria-disabled={isAsking} onClick={ask}>
        {t('settings.aiFetchModels')}
      </Button>
      <span role="status" className="min-w-0 text-sm wrap-anywhere">
        {!isAsking && error && <span className="text-red">{t('settings.aiFetchModelsFailed', { error })}</span>}
        {!isAsking && !error && answer && t('settings.aiFetchModelsOk', { count: answer.length })}
      </span>
    </div>
  )
}
