import { ACTION } from '@fendles/core/wording/action'
import { EmptyState } from '@fendles/design'
import { TasksKindIcon } from '@fendles/design/glyphs/icons'

export function TasksNotRead({ onRetry }: { onRetry(): void }) {
  return (
    <EmptyState
      glyph={TasksKindIcon}
      headline="Couldn’t load your tasks"
      line="Nothing has been lost."
      action={{ label: ACTION.tryAgain, onPress: onRetry }}
    />
  )
}
