import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { thingListAddress } from '../../base/frame/navigation/openThingList'
import { useClient } from '../../base/library/useClient'
import { type DeleteWording, deleteThingWithUndo } from './thingChanges'

/** Texts for special deletions, for example if something was wrongly recognized as this kind of thing. */
export type RemovalWording = DeleteWording & {
  question: string
  commit: string
  consequence?: string
}

type Props = {
  page: Pick<ThingOnPage, 'thing' | 'notes'>
  wording?: RemovalWording
  visible: boolean
  onClose(): void
}

export function DeleteThingSheet({ page: { thing, notes }, wording, visible, onClose }: Props) {
  const client = useClient()
  const consequence = wording?.consequence ?? notesKeptWording(notes.length)
  const { question, commit } = wording ?? {
    question: `Delete “${thing.name.trim()}”?`,
    commit: 'Delete',
  }

  async function remove(): Promise<void> {
    onClose()
    // Leaves first, so that the message appears on the next screen.
    leaveScreen(thingListAddress(thing.kind))
    await deleteThingWithUndo(client, thing, wording)
  }

  return (
    <AppSheet visible={visible} onClose={onClose}>
      <SheetShell
        variant="question"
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
