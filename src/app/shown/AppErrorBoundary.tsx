import type { ReactNode } from 'react'
import { ErrorBoundary } from '../../ui/ErrorBoundary'
import { FailureScreen } from './FailureScreen'

interface AppErrorBoundaryProps {
  /** In place of the whole screen, where the rest of the page goes on. */
  fallback?: ReactNode
  children: ReactNode
}

export const AppErrorBoundary = ({ fallback, children }: AppErrorBoundaryProps) => (
  <ErrorBoundary fallback={retry => fallback ?? <FailureScreen onRetry={retry} />}>{children}</ErrorBoundary>
)
