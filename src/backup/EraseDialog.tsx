/*
 * Starts erasing as soon as it is mounted, and reloads the page when that ends without errors. The
 * errors state steers the display: null means that work is under way, a list means that it ended
 * with failures, which the user can read before reloading or trying again. While erasing, closing
 * does nothing; afterwards it reloads, so there is no way back to the page beneath.
 */
import { CircleAlert, LoaderCircle } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useState } from 'react'
import { useBusyWhile, useSyncContext } from '../core'
import { nameErasure } from '../platform/localStore'
import { eraseAllData } from '../sync'
import { Button } from '../ui/Button'
import { Layer } from '../ui/Layer'
import { useHistoryBackClose } from '../ui/useHistoryBackClose'
import { useTranslation } from '../ui/useTranslation'

const reload = () => location.reload()

/** Erases everything, and covers the page until it begins afresh: what still stands there is no longer stored. */
export function EraseDialog() {
  const { t } = useTranslation()
  const { eraseScope } = useSyncContext()
  // An empty list isn't used for success: that leads straight to the reload, with the working
  // state still on screen.
  const [errors, setErrors] = useState<string[] | null>(null)
  const titleId = useId()
  const isErasing = errors === null
  // Neither midnight nor a new version begins afresh before the end has been read.
  useBusyWhile(true)
  const close = () => (isErasing ? undefined : reload())
  useHistoryBackClose({ key: useId(), onClose: close, coveredBy: isErasing ? 'body' : '' })

  async function erase() {
    // Matters on a second try: it takes the old errors and the buttons away, and closing is held
    // back again.
    setErrors(null)
    // When no scope was set, 'device' is taken.
    const result = await eraseAllData({ scope: eraseScope ?? 'device' })
    // Runs after the erasing has ended, with errors or without, and ahead of the reload, which
    // would end this script.
    nameErasure()
    if (result.errors.length > 0) setErrors(result.errors)
    else reload()
  }
  // The effect event lets the effect call erase without naming it as a dependency. As erase is a
  // new function at each render, listing it would start the erasing again after every change of
  // state.
  const begin = useEffectEvent(erase)
  useEffect(() => {
    begin()
  }, [])

  return (
    <Layer
      level={96}
      holdsKeys
      closesOnBackdrop={false}
      onClose={close}
      aria-labelledby={titleId}
      backdrop={{ className: 'grid place-items-center overflow-y-auto overscroll-contain bg-ground p-3 desk:p-6' }}
      className="w-full max-w-lg animate-appear rounded-xl bg-surface p-6 shadow-float"
    >
      <h2 id={titleId} className="text-lg font-semibold">
        {t('reset.title')}
      </h2>
      {isErasing ? (
        <p role="status" className="mt-4 flex items-center gap-3">
          <LoaderCircle size={20} className="shrink-0 text-accent motion-safe:animate-spin" />
          {t('reset.working')}
        </p>
      ) : (
        <>
          <div role="alert" className="mt-4 flex gap-3">
            <CircleAlert size={20} className="mt-0.5 shrink-0 text-red" />
            <div className="min-w-0">
              <p>{t('reset.partialFailure')}</p>
              <ul className="mt-2 list-disc pl-5 text-sm text-soft">
                {errors.map(error => (
                  <li key={error} className="wrap-anywhere">
                    {error}
                  </li>
                ))}
              </ul>
            </div>
          </div>
          <div className="mt-6 flex flex-wrap justify-end gap-3">
            <Button onClick={reload}>{t('errorBoundary.reload')}</Button>
            <Button look="danger" onClick={erase}>
              {t('reset.confirm')}
            </Button>
          </div>
        </>
      )}
    </Layer>
  )
}
