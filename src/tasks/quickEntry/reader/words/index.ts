import type { ListsByLanguage } from '../kinds'
import { de } from './de'
import { es } from './es'
import { fr } from './fr'
import { it } from './it'
import { pl } from './pl'
import { pt } from './pt'
import { uk } from './uk'
import { zh } from './zh'

/** The languages that are fetched when somebody uses one. */
export const ownLanguages: ListsByLanguage = { de, es, fr, it, pl, 'pt-BR': pt, 'pt-PT': pt, uk, 'zh-CN': zh }
