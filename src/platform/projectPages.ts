// Where the project can be read about and reached. A build sets its own; what is not set is nowhere offered.

const env = import.meta.env

export const projectPages: Partial<
  Record<'documentation' | 'supportMail' | 'issues' | 'privacyPolicy' | 'termsOfUse' | 'assistantSetup', string>
> = {
  documentation: env.VITE_DOCUMENTATION_URL,
  supportMail: env.VITE_SUPPORT_MAIL,
  issues: env.VITE_ISSUES_URL,
  privacyPolicy: env.VITE_PRIVACY_POLICY_URL,
  termsOfUse: env.VITE_TERMS_OF_USE_URL,
  assistantSetup: env.VITE_ASSISTANT_SETUP_URL,
}
