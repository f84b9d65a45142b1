import type { ComponentProps } from 'react'
import { NoteMoreSheet } from '../actions/NoteMoreSheet'

type Props = Omit<ComponentProps<typeof NoteMoreSheet>, 'actions'> & {
  onPeople(): void
  onCopy(): void
}

/** What one can do with another person's note. One leaves it where its people are told. */
export function SharedNoteMenu({ onPeople, onCopy, ...sheet }: Props) {
  return (
    <NoteMoreSheet
      {...sheet}
      actions={[
        { label: 'Who can see this note', onPress: onPeople },
        { label: 'Copy into my notes', onPress: onCopy },
      ]}
    />
  )
}
