import { type ComponentType, lazy, type ReactNode, Suspense } from 'react'
import { useTranslation } from 'react-i18next'
import { appVersionName } from '../planner/release/releaseFeed'
import { Toast, ToastArea } from '../ui/Toast'
import { AppErrorBoundary } from './AppErrorBoundary'
import { useAppContext, useFeatureContext, useSyncContext } from './contexts'
import { NotificationDialog } from './NotificationDialog'
import { UndoToast } from './UndoToast'

/** A component that the page fetches when it is first shown. */
const later = <Name extends string, Props>(load: () => Promise<Record<Name, ComponentType<Props>>>, name: Name) =>
  lazy(async () => ({ default: (await load())[name] }))

const RecycleBinSheet = later(() => import('../tasks/RecycleBinSheet'), 'RecycleBinSheet')
const DailySummarySheet = later(() => import('../views/figures/DailySummarySheet'), 'DailySummarySheet')
const HabitDaySummary = later(() => import('../routines/HabitDaySummary'), 'HabitDaySummary')
const HelpDialog = later(() => import('./help/HelpDialog'), 'HelpDialog')
const TaskContextMenu = later(() => import('../views/taskMenu/TaskContextMenu'), 'TaskContextMenu')

interface Contexts {
  app: ReturnType<typeof useAppContext>
  sync: ReturnType<typeof useSyncContext>
  feature: ReturnType<typeof useFeatureContext>
}

interface Overlay {
  /** Whether it is open. */
  when(contexts: Contexts): unknown
  element: ReactNode
}

/** What opens above every layout. Of two on one level, the one opened last is on top. */
const overlays: Overlay[] = [
  // It tells of failures, and must not have to be fetched then.
  { when: ({ sync }) => sync.syncNotification, element: <NotificationDialog /> },
  { when: ({ app }) => app.undoToast, element: <UndoToast /> },
  { when: ({ app }) => app.showMobileRecycleBin && !app.isMobile, element: <RecycleBinSheet /> },
  { when: ({ app }) => app.showMobileDailySummary && !app.isMobile, element: <DailySummarySheet /> },
  { when: ({ feature }) => feature.habitDayPopup, element: <HabitDaySummary /> },
  { when: ({ app }) => app.showHelpModal, element: <HelpDialog version={appVersionName} /> },
  { when: ({ app }) => app.taskContextMenu, element: <TaskContextMenu /> },
]

/** Dialogs leave the toast area for a layer of their own; what stays in it are toasts. */
export const Overlays = () => (
  <ToastArea>
    {overlays.map((overlay, index) => (
      <OpenOverlay key={index} {...overlay} />
    ))}
  </ToastArea>
)

function OpenOverlay({ when, element }: Overlay) {
  const contexts = { app: useAppContext(), sync: useSyncContext(), feature: useFeatureContext() }
  if (!when(contexts)) return null
  return (
    <AppErrorBoundary fallback={<FailureToast />}>
      <Suspense>{element}</Suspense>
    </AppErrorBoundary>
  )
}

function FailureToast() {
  const { t } = useTranslation()
  return (
    <Toast action={{ label: t('errorBoundary.reload'), onPress: () => location.reload() }}>
      {t('errorBoundary.title')}
    </Toast>
  )
}
