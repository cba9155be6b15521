import { useFeatureContext, useSealedText } from '../../core'
import { useSealHint } from '../../sync'
import { SelectField } from '../../ui/SelectField'
import { ServerAddressField } from '../../ui/ServerAddressField'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import type { AiProvider } from '../aiConfig'
import { aiProviderLabels, withApiKey, withBaseUrl, withProvider } from '../aiProviders'
import { ollamaAddress } from '../providers/chat'
import { needsHttps } from './ownServer'

const keyForms: Partial<Record<AiProvider, string>> = { openai: 'sk-...', anthropic: 'sk-ant-...' }

const commonServers = [
  { name: 'Groq', address: 'https://api.groq.com/openai/v1' },
  { name: 'Together AI', address: 'https://api.together.xyz/v1' },
  { name: 'LM Studio', address: 'http://localhost:1234/v1' },
]

/** Who is asked, with whose key, and where. */
export function ProviderFields() {
  const { t } = useTranslation()
  const { aiConfig, setAiConfig, setAiConnection } = useFeatureContext()
  const { provider } = aiConfig
  const labels = {
    ...aiProviderLabels,
    ollama: t('settings.aiProviderOllama'),
    custom: t('settings.aiProviderCustom'),
  }
  return (
    <>
      <SelectField
        label={t('settings.aiProvider')}
        choices={Object.entries(labels).map(([value, label]) => ({ value, label }))}
        value={provider}
        onChange={({ target }) => {
          setAiConfig(config => withProvider(config, target.value as AiProvider))
          setAiConnection(null)
        }}
      />
      {provider !== 'ollama' && <KeyField key={provider} />}
      {(provider === 'ollama' || provider === 'custom') && <ServerField key={provider} />}
    </>
  )
}

function KeyField() {
  const { t } = useTranslation()
  const { aiConfig, setAiConfig, setAiConnection } = useFeatureContext()
  const hint = useSealHint()
  const [apiKey, changeKey] = useSealedText(aiConfig.apiKey, sealed =>
    setAiConfig(config => withApiKey(config, aiConfig, sealed)),
  )
  return (
    <TextField
      type="password"
      autoComplete="off"
      label={t('settings.aiApiKey')}
      placeholder={keyForms[aiConfig.provider] ?? t('settings.aiApiKey')}
      hint={hint}
      value={apiKey}
      onChange={({ target }) => {
        changeKey(target.value)
        setAiConnection(null)
      }}
    />
  )
}

function ServerField() {
  const { t } = useTranslation()
  const { aiConfig, setAiConfig, setAiConnection } = useFeatureContext()
  const { provider, baseUrl } = aiConfig
  const isOllama = provider === 'ollama'
  function change(address: string) {
    setAiConfig(config => withBaseUrl(config, address))
    setAiConnection(null)
  }
  return (
    <div className="grid grid-cols-1 gap-1">
      <ServerAddressField
        label={t(isOllama ? 'settings.aiOllamaUrl' : 'settings.aiBaseUrl')}
        placeholder={isOllama ? ollamaAddress : 'https://ai.example.com/v1'}
        hint={needsHttps(baseUrl) && <span className="text-red">{t('settings.aiInsecureAddress')}</span>}
        value={baseUrl}
        onCommit={change}
      />
      {!isOllama && (
        <p className="text-sm text-soft">
          {t('settings.aiCommonProviders')}{' '}
          {commonServers.map(({ name, address }, index) => (
            <span key={name}>
              {index > 0 && ' · '}
              {name} → <code className="wrap-anywhere">{address}</code>
            </span>
          ))}
        </p>
      )}
    </div>
  )
}
