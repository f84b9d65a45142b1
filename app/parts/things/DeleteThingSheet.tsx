import { Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'

type Props = {
  visible: boolean
  name: string
  noteCount: number
  /** Stands in place of the question whether to delete it. */
  headline?: string
  commitLabel?: string
  onDelete(): void
  onClose(): void
}

/** Asks before a thing is deleted, and says what becomes of its notes. */
export function DeleteThingSheet({ visible, name, noteCount, onDelete, onClose, ...words }: Props) {
  const { headline, commitLabel = 'Delete' } = words
  const consequence = notesKeptWording(noteCount)
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <SheetShell
        look="question"
        title={headline ?? `Delete “${name.trim()}”?`}
        testID="delete-thing"
        buttons={[
          { label: commitLabel, onPress: onDelete, testID: 'delete-thing-commit' },
          { label: 'Keep it', variant: 'secondary', onPress: onClose },
        ]}
      >
        {consequence && <Row title={consequence} last />}
      </SheetShell>
    </AppSheet>
  )
}

export function notesKeptWording(notes: number): string | null {
  if (notes === 0) return null
  return notes === 1
    ? 'The note it came from is kept.'
    : `The ${notes} notes it came from are kept.`
}
