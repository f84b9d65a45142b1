import { ACTION } from '@fendles/core/wording/action'
import { GateView } from './GateView'

export type ErrorScope =
  | { kind: 'app'; onSignOut?(): void }
  | { kind: 'tab'; title?: string }
  | { kind: 'page'; navigation: { canGoBack(): boolean; goBack(): void } }

type Props = ErrorScope & { onRetry(): void }

export function ScreenErrorFallback({ onRetry, ...scope }: Props) {
  const tryAgain = { label: ACTION.tryAgain, onPress: onRetry }
  return <GateView {...errorWording(scope)} actions={[tryAgain, ...waysOut(scope)]} />
}

function waysOut(scope: ErrorScope) {
  if (scope.kind === 'app' && scope.onSignOut) {
    return [{ label: 'Sign out', onPress: scope.onSignOut }]
  }
  if (scope.kind === 'page' && scope.navigation.canGoBack()) {
    return [{ label: 'Go back', onPress: () => scope.navigation.goBack() }]
  }
  return []
}

function errorWording(scope: ErrorScope): { headline: string; line: string } {
  const line = 'It could not be drawn. Nothing you saved is lost.'
  switch (scope.kind) {
    case 'app':
      return {
        headline: 'Fendles hit a problem',
        line: 'Something here could not be shown. Nothing you saved is lost.',
      }
    case 'page':
      return { headline: 'This page hit a problem', line }
    case 'tab':
      return {
        headline: 'This screen hit a problem',
        line: scope.title
          ? `${scope.title} could not be drawn. Nothing you saved is lost, and the other tabs still work.`
          : line,
      }
  }
}
