import { Component, type ErrorInfo, Fragment, type ReactNode } from 'react'
import { crashReports } from '../reports/crashReports'
import { type ErrorScope, ScreenErrorFallback } from './ScreenErrorFallback'

type Props = ErrorScope & {
  route: string
  children: ReactNode
}
type State = { hasFailed: boolean; attempt: number }

export class ScreenErrorBoundary extends Component<Props, State> {
  override state: State = { hasFailed: false, attempt: 0 }

  static getDerivedStateFromError(): Partial<State> {
    return { hasFailed: true }
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    const { route } = this.props
    console.error(`[${route}] uncaught render error:`, error, componentStack)
    crashReports.capture(error, { screen: route, componentStack: componentStack ?? null })
  }

  retry = () => this.setState(({ attempt }) => ({ hasFailed: false, attempt: attempt + 1 }))

  override render(): ReactNode {
    const { route: _, children, ...scope } = this.props
    const { hasFailed, attempt } = this.state
    if (hasFailed) return <ScreenErrorFallback {...scope} onRetry={this.retry} />
    // A new key discards all state of the failed attempt.
    return <Fragment key={attempt}>{children}</Fragment>
  }
}
