import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { NoteCardSample } from './noteCardSample'

export function Excerpt({ sample: { excerpt } }: { sample: NoteCardSample }) {
  const { secondary } = useTheme().color
  return (
    excerpt !== null && (
      <AppText type="footnote" color={secondary} numberOfLines={2}>
        {excerpt}
      </AppText>
    )
  )
}
