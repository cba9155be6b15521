import { defaultIntentConfig, type IntentConfig } from '../intentConfig'

/** What stands in the form and isn't saved, with the retention as it is typed. It outlives the form. */
export type IntentsDraft = Partial<Omit<IntentConfig, 'gcRetentionDays'> & { retention: string }>

/** Stored settings, as the form shows them. */
export const formOf = ({ gcRetentionDays, ...fields }: IntentConfig): Required<IntentsDraft> => ({
  ...fields,
  retention: String(gcRetentionDays),
})

export const retentionDays = (typed: string) =>
  Math.min(365, Math.max(1, Math.round(Number(typed) || defaultIntentConfig.gcRetentionDays)))
