import { useTranslation } from '../../ui/useTranslation'

/** On the tasks that come with a new planner. */
export const ExampleBadge = () => (
  <span className="pointer-events-none absolute -top-2 right-1 z-1 rounded-sm bg-yellow-400 px-1 text-xs/4 text-black">
    {useTranslation().t('common.example')}
  </span>
)
