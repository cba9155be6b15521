import type { ReactNode } from 'react'
import { ErrorBoundary } from '../../ui/ErrorBoundary'
import { FailureScreen } from './FailureScreen'

interface AppErrorBoundaryProps {
  /** Stands in place of the failure screen, which covers all, where the rest of the page goes on. */
  fallback?: ReactNode
  children: ReactNode
}

export const AppErrorBoundary = ({ fallback, children }: AppErrorBoundaryProps) => (
  <ErrorBoundary fallback={retry => fallback ?? <FailureScreen onRetry={retry} />}>{children}</ErrorBoundary>
)
