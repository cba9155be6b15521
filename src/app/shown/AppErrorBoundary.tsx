import { Component, type ErrorInfo, type ReactNode } from 'react'
import { Button } from '../../ui/Button'

interface AppErrorBoundaryProps {
  /** In place of the panel, where the rest of the page goes on. */
  fallback?: ReactNode
  children: ReactNode
}

/** Its panel is English in every language: the translation may be what failed. */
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
    if (fallback) return fallback
    return (
      <main lang="en" className="grid min-h-dvh place-content-center justify-items-center gap-3 p-6 text-center">
        <p aria-hidden="true" className="text-4xl text-soft">
          :(
        </p>
        <h1 className="text-xl font-semibold">Something went wrong</h1>
        <p className="max-w-sm text-soft">The app ran into an unexpected error. Your data is safe in local storage.</p>
        <Button look="primary" className="mt-3" onClick={() => location.reload()}>
          Reload app
        </Button>
      </main>
    )
  }
}
