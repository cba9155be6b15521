import { Component, type ErrorInfo, type ReactNode } from 'react'
import { FailureScreen } from './FailureScreen'

interface AppErrorBoundaryProps {
  /** In place of the whole screen, where the rest of the page goes on. */
  fallback?: ReactNode
  children: ReactNode
}

export class AppErrorBoundary extends Component<AppErrorBoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('Dar Adarave crashed:', error, componentStack)
  }

  override render() {
    const { fallback, children } = this.props
    if (!this.state.hasFailed) return children
    return fallback ?? <FailureScreen onRetry={() => this.setState({ hasFailed: false })} />
  }
}
