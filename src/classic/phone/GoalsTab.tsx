import { Target } from 'lucide-react'
import { Activity, type ReactNode, Suspense, useEffect, useRef, useState } from 'react'
import { reportBusy, useAppContext, useFeatureContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { TabHeader } from './TabHeader'

interface GoalsTabProps {
  isShown: boolean
  children: ReactNode
}

/** Once opened it stays: who comes back finds it as it was. Hidden, it is not worked on. */
export function GoalsTab({ isShown, children }: GoalsTabProps) {
  const { t } = useTranslation()
  const { setMobileActiveTab } = useAppContext()
  const { goalsProjectsEnabled } = useFeatureContext()
  const [wasOpened, setOpened] = useState(isShown)
  const frame = useRef<HTMLDivElement>(null)
  if (isShown && !wasOpened) setOpened(true)

  // Switched off on another device.
  const isLost = isShown && !goalsProjectsEnabled
  useEffect(() => {
    if (isLost) setMobileActiveTab('tolvane')
  }, [isLost, setMobileActiveTab])

  // While they are hidden, its forms can't tell by themselves that something was typed into them.
  useEffect(() => {
    if (isShown) return
    const fields = () => [...(frame.current?.querySelectorAll<HTMLInputElement>('form input') ?? [])]
    return reportBusy(() => fields().some(field => field.value !== ''), true)
  }, [isShown])

  if (!wasOpened) return null
  return (
    <Activity mode={isShown ? 'visible' : 'hidden'}>
      <div ref={frame} className="flex min-h-0 grow flex-col">
        <TabHeader className="gap-2 pl-4!">
          <Target size={20} className="shrink-0 text-soft" />
          <h1 className="truncate text-lg font-semibold">{t('goals.dashboardTitle')}</h1>
        </TabHeader>
        <Suspense>{children}</Suspense>
      </div>
    </Activity>
  )
}
