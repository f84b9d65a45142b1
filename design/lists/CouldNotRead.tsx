import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import type { Glyph } from '../glyphs/icons'
import { EmptyState } from './EmptyState'

type Props = {
  glyph: Glyph
  /** What couldn't be read, such as "your notes". */
  object: string
  line?: string
  onRetry(): void
}

export function CouldNotRead({ glyph, object, line, onRetry }: Props) {
  return (
    <EmptyState
      announce
      glyph={glyph}
      headline={failure({ verb: 'read', object })}
      line={line}
      action={{ label: ACTION.tryAgain, onPress: onRetry }}
    />
  )
}
