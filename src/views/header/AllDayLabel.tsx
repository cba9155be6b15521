import { useTranslation } from '../../ui/useTranslation'

export const AllDayLabel = () => (
  <div className="grid w-(--gutter) shrink-0 place-content-center px-1 text-center text-xs/4 text-soft uppercase">
    {useTranslation().t('task.allDay')}
  </div>
)
