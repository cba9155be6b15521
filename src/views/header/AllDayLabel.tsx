import { useTranslation } from '../../ui/useTranslation'

export function AllDayLabel() {
  const text = useTranslation().t('task.allDay')
  // No capitals for a word that would not fit.
  const look = /\S{6}/.test(text) ? 'text-[0.625rem]/4' : 'px-1 text-xs/4 uppercase'
  return <div className={`grid w-(--gutter) shrink-0 place-content-center text-center text-soft ${look}`}>{text}</div>
}
