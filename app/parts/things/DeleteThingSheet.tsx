import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { recipeTimersRead, timersOf } from '@fendles/client/recipes/timersRead'
import type { ThingId } from '@fendles/core/ids/recordId'
import { Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { thingListAddress } from '../../base/frame/navigation/openThingList'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { clockNow } from '../../base/platform/clock/clock'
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
        <Consequences thingId={thing.thingId} onNotes={consequence} />
      </SheetShell>
    </AppSheet>
  )
}

type ConsequencesProps = { thingId: ThingId; onNotes: string | null }

/** Somebody may rely on a timer of this recipe, so they learn that it stops before they delete the recipe. */
function Consequences({ thingId, onNotes }: ConsequencesProps) {
  const { data: timers } = useRead(recipeTimersRead(thingId), timersOf)
  const [now] = useState(clockNow)
  const running = timers.filter(
    // A timer that has rung counts as running until somebody answers it.
    ({ content: { state, deadlineAt } }) =>
      state === 'running' && deadlineAt !== null && Date.parse(deadlineAt) > now,
  ).length
  const onTimers = running === 1 ? 'The timer stops.' : 'The timers stop.'
  const text = [onNotes, running > 0 && onTimers].filter(Boolean).join(' ')
  return text === '' ? null : <Row title={text} last />
}

function notesKeptWording(notes: number): string | null {
  if (notes === 0) return null
  return notes === 1
    ? 'The note it came from is kept.'
    : `The ${notes} notes it came from are kept.`
}
