import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { thingListAddress } from '../../base/frame/navigation/openThingList'
import { useClient } from '../../base/library/useClient'
import { type DeleteWording, deleteThingWithUndo } from './thingChanges'

/** Where a thing isn't deleted as others are, such as one that was wrongly taken for its kind. */
export type RemovalWording = DeleteWording & {
  question: string
  /** On the button. */
  commit: string
  /** What becomes of its notes. */
  consequence?: string
}

type Props = {
  page: Pick<ThingOnPage, 'thing' | 'notes'>
  /** Stands in place of the usual words. */
  wording?: RemovalWording
  visible: boolean
  onClose(): void
}

/** Asks before a thing is deleted from its own page, which is left then. Its notes stay. */
export function DeleteThingSheet({ page: { thing, notes }, wording, visible, onClose }: Props) {
  const client = useClient()
  const consequence = wording?.consequence ?? notesKeptWording(notes.length)
  const { question, commit } = wording ?? {
    question: `Delete “${thing.name.trim()}”?`,
    commit: 'Delete',
  }

  async function remove(): Promise<void> {
    onClose()
    // First, so that the message finds its place on the screen one comes to.
    leaveScreen(thingListAddress(thing.kind))
    await deleteThingWithUndo(client, thing, wording)
  }

  return (
    <AppSheet visible={visible} onClose={onClose}>
      <SheetShell
        look="question"
        title={question}
        testID="delete-thing"
        buttons={[
          { label: commit, onPress: remove, testID: 'delete-thing-commit' },
          { label: 'Keep it', variant: 'secondary', onPress: onClose },
        ]}
      >
        {consequence && <Row title={consequence} last />}
      </SheetShell>
    </AppSheet>
  )
}

function notesKeptWording(notes: number): string | null {
  if (notes === 0) return null
  return notes === 1
    ? 'The note it came from is kept.'
    : `The ${notes} notes it came from are kept.`
}
