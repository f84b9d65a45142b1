import { useNotePageSection } from '@fendles/app/parts/editor/sections/useNotePageSection'

export function FendlesNotLoaded({ onRetry }: { onRetry(): void }) {
  const text = 'Couldn’t load fendles'
  const label = 'Couldn’t load this note’s fendles. Try again'
  useNotePageSection({
    section: {
      kind: 'tags',
      label: 'Fendles',
      tags: [{ id: 'unread', text, label, isButton: true }],
    },
    name: 'fendles',
    onPress: onRetry,
  })
  return null
}
