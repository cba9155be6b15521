import { useEffect, useMemo } from 'react'
import { jsonSlice, type StoredSlice, useCommands, useSharedState } from '../core'
import type { Kind } from '../lib/recordKinds'
import { desktopBridge, isIosShell, phoneBridge } from '../platform/bridges'
import { isSealed, seal } from '../platform/secrets'
import {
  type AiConfig,
  type AiFeature,
  aiConfigKey,
  aiConfigKind,
  aiFeatures,
  defaultAiConfig,
  withAiDefaults,
} from './aiConfig'
import { renewConsent } from './consent'

/** Whether the feature may ask a model now: what its buttons, cards and requests go by. */
export const mayAskAi = ({ enabled, features }: AiConfig, feature: AiFeature) => enabled && features[feature] === true

/** In China, the stores for apps allow no AI. */
type StoreRegion = 'unknown' | 'allowed' | 'forbidden'

const regionOf = (country: unknown): StoreRegion =>
  typeof country === 'string' && /^(cn|chn)$/i.test(country) ? 'forbidden' : 'allowed'

function firstRegion(): StoreRegion {
  if (desktopBridge()?.getStorefrontCountry) return 'unknown'
  try {
    return regionOf(isIosShell() && phoneBridge()?.getStorefrontCountry?.())
  } catch {
    return 'allowed'
  }
}

const inRegion = (config: AiConfig, region: StoreRegion): AiConfig =>
  region === 'allowed' || !config.enabled ? config : { ...config, enabled: false }

export interface AiConnection {
  status: 'testing' | 'success' | 'error'
  message?: string
  ollamaHelp?: string | null
}

/** Which model is asked, and for what. `aiConfig` says that AI is off while the store region forbids it, or is unknown. */
export function useAiConfig() {
  const [stored, setAiConfig] = useSharedState<AiConfig>(defaultAiConfig)
  const [region, setRegion] = useSharedState(firstRegion)
  const [aiConnection, setAiConnection] = useSharedState<AiConnection | null>(null)
  const aiConfig = useMemo(() => inRegion(stored, region), [stored, region])

  useEffect(() => {
    if (setRegion.now() !== 'unknown') return
    const answer = async () => (await desktopBridge()?.getStorefrontCountry?.())?.country
    answer().then(
      country => setRegion(regionOf(country)),
      () => setRegion('allowed'),
    )
  }, [setRegion])

  const { provider, baseUrl } = aiConfig
  const allowed = aiFeatures.filter(feature => mayAskAi(aiConfig, feature)).join()
  // Whatever of this changes ends the consent, as signing out does.
  useEffect(() => renewConsent, [allowed, provider, baseUrl])

  const { apiKey } = stored
  // Earlier versions kept it readable, as files of theirs do.
  useEffect(() => {
    if (!apiKey || isSealed(apiKey)) return
    seal(apiKey).then(sealed =>
      setAiConfig(config => (config.apiKey === apiKey && sealed !== apiKey ? { ...config, apiKey: sealed } : config)),
    )
  }, [apiKey, setAiConfig])

  const commands = useCommands({
    /** For events and for whatever has waited: `aiConfig` is that of the last picture. */
    aiConfigNow: () => inRegion(setAiConfig.now(), setRegion.now()),
  })
  const slice: StoredSlice = jsonSlice(aiConfigKey, setAiConfig, {
    kind: aiConfigKind as Kind<AiConfig>,
    complete: withAiDefaults,
    deviceOnly: true,
    // One window's key doesn't belong to the provider that another has chosen.
    isWhole: true,
  })
  return {
    aiConfig,
    setAiConfig,
    aiSuppressed: region === 'forbidden',
    aiConnection,
    setAiConnection,
    ...commands,
    slices: [
      {
        ...slice,
        // Who has never set it up keeps nothing of it.
        text: (value: unknown = setAiConfig.now()) => (value === defaultAiConfig ? null : slice.text(value)),
        clear: () => setAiConfig(defaultAiConfig),
      },
    ],
  }
}
