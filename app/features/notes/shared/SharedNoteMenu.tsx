import type { ComponentProps } from 'react'
import { NoteMoreSheet } from '../actions/NoteMoreSheet'

type Props = Omit<ComponentProps<typeof NoteMoreSheet>, 'actions'> & {
  onPeople(): void
  onCopy(): void
}

/** The menu of another person's note. "Leave note" is on the sheet that `onPeople` opens. */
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
