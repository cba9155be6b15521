// The addresses of the public services that the planner asks. A build can set others.

const env = import.meta.env

export const outsideServices: Record<
  | 'places'
  | 'forecast'
  | 'zipCodes'
  | 'jokes'
  | 'facts'
  | 'onThisDay'
  | 'koofr'
  | 'openai'
  | 'anthropic'
  | 'gemini'
  | 'openrouter'
  | 'todoist',
  string
> = {
  places: env.VITE_PLACES_URL || 'https://geocoding-api.open-meteo.com',
  forecast: env.VITE_FORECAST_URL || 'https://api.open-meteo.com',
  zipCodes: env.VITE_ZIP_CODES_URL || 'https://api.zippopotam.us',
  jokes: env.VITE_JOKES_URL || 'https://icanhazdadjoke.com',
  facts: env.VITE_FACTS_URL || 'https://uselessfacts.jsph.pl',
  onThisDay: env.VITE_ON_THIS_DAY_URL || 'https://history.muffinlabs.com',
  koofr: env.VITE_KOOFR_URL || 'https://app.koofr.net',
  openai: env.VITE_OPENAI_URL || 'https://api.openai.com',
  anthropic: env.VITE_ANTHROPIC_URL || 'https://api.anthropic.com',
  gemini: env.VITE_GEMINI_URL || 'https://generativelanguage.googleapis.com',
  openrouter: env.VITE_OPENROUTER_URL || 'https://openrouter.ai',
  todoist: env.VITE_TODOIST_URL || 'https://api.todoist.com',
}

/** Whether the page comes from the project's own public servers. A build names their domains, parted by commas. */
export const isHostedApp = () =>
  (env.VITE_HOSTED_DOMAINS ?? '')
    .split(',')
    .some((domain: string) => domain && `.${location.hostname}`.endsWith(`.${domain.trim()}`))
