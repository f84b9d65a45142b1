import { ACTION } from '@fendles/core/wording/action'
import { EmptyState } from '@fendles/design'
import { AlertIcon } from '@fendles/design/glyphs/icons'
import { type ReactElement, useState } from 'react'
import { refreshClient } from './refreshClient'
import { downloadTrouble } from './syncStatus'
import { useClient, useStatus } from './useClient'

/** `children` is a placeholder for rows that aren't downloaded yet. If the download has stopped, shows why instead. */
export function PlaceholderOrTrouble({ children }: { children: ReactElement }) {
  const client = useClient()
  const trouble = downloadTrouble(useStatus())
  const [isTrying, setTrying] = useState(false)
  if (!trouble) return children

  async function tryAgain(): Promise<void> {
    setTrying(true)
    await refreshClient(client).finally(() => setTrying(false))
  }
  return (
    <EmptyState
      glyph={AlertIcon}
      headline={trouble.title}
      line={`Your library isn’t all here yet. ${trouble.line}`}
      action={{ label: isTrying ? 'Trying…' : ACTION.tryAgain, onPress: () => void tryAgain() }}
      testID="still-to-come"
    />
  )
}
