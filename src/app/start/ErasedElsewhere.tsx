import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'

/** In place of the planner, from the moment at which another window erases everything until that one begins afresh. */
export function ErasedElsewhere() {
  const { t } = useTranslation()
  return (
    <main className="grid min-h-dvh place-content-center justify-items-center gap-6 p-6 text-center">
      <p role="status">{t('reset.working')}</p>
      {/* That window may have failed, or be gone without a word. */}
      <Button
        className="animate-appear [animation-delay:5s] [animation-fill-mode:backwards]"
        onClick={() => location.reload()}
      >
        {t('errorBoundary.reload')}
      </Button>
    </main>
  )
}
