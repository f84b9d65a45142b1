import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import {
  ownNotesOnSharedFendleRead,
  sharedAboveRead,
} from '@fendles/client/reads/sharing/sharedFendles'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import {
  COULD_NOT_COUNT_OWN_NOTES,
  leaveFendleQuestion,
  leaveNoteQuestion,
} from '@fendles/core/sharing/endedSharing'
import { sharingProblem } from '@fendles/core/sharing/sharingProblem'
import { fendleNameWording, SHARING_NEEDS_CONNECTION } from '@fendles/core/sharing/sharingWording'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import type { LeaveNotes, ShareTarget } from '@fendles/core/wire/sharing'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { useSyncExternalStore } from 'react'
import { sharingApi, sharingFailureOf } from '../../base/api/sharingApi'
import { showMessage } from '../../base/frame/appMessage'
import { askDecision } from '../../base/frame/askDecision'
import { changeWithMessage } from '../../base/frame/changeWithMessage'
import { refreshClient } from '../../base/library/refreshClient'

/** Texts such as "Leaving…", by the id of the note or fendle. */
const statuses = createObservableValue<ReadonlyMap<string, string>>(new Map())

export function useLeavingStatus(id: string): string | undefined {
  return useSyncExternalStore(statuses.subscribe, () => statuses.get().get(id))
}

async function withStatus<Result>(
  id: string,
  status: string,
  work: Promise<Result>,
): Promise<Result> {
  statuses.set(new Map(statuses.get()).set(id, status))
  try {
    return await work
  } finally {
    statuses.set(new Map([...statuses.get()].filter(([other]) => other !== id)))
  }
}

type NoteToLeave = {
  id: NoteId
  title: string
  owner: string | null
  /** The name of a shared fendle through which the person will still see the note. */
  stillOnFendle: string | null
}

type FendleToLeave = { id: FendleId; name: string | null; owner: string | null }

export function askToLeaveNote(
  client: LibraryClient,
  { id, ...note }: NoteToLeave,
  onLeft?: () => void,
): void {
  askDecision(leaveNoteQuestion(note), () => void leave(client, { kind: 'note', id }, { onLeft }))
}

export async function askToLeaveFendle(
  client: LibraryClient,
  { id, name, owner }: FendleToLeave,
  onLeft?: () => void,
): Promise<void> {
  const counted = await withStatus(id, 'Checking…', countOwnNotes(client, id))
  if (typeof counted === 'string') {
    showMessage({ kind: 'failure', text: counted })
    return
  }
  const [above] = await readOnce(client.db, sharedAboveRead(id))
  const stillIn = above ? fendleNameWording(above.name, 'a fendle') : null
  const { title, body, choices } = leaveFendleQuestion({
    fendle: name,
    owner,
    notes: counted,
    stillIn,
  })
  const actions = choices.map(({ id: choice, label }) => ({
    label,
    isDestructive: choice !== 'take',
    run: () =>
      leave(
        client,
        { kind: 'fendle', id },
        { notes: choice === 'leave' ? undefined : choice, stillIn, onLeft },
      ),
  }))
  showActionMenu(actions, { title, message: body })
}

/** Returns an error message if counting fails. */
async function countOwnNotes(client: LibraryClient, id: FendleId): Promise<number | string> {
  try {
    // Syncs first, because another device may have added notes to the fendle.
    const { kind } = await refreshClient(client)
    if (kind === 'offline') return SHARING_NEEDS_CONNECTION
    if (kind === 'not_answering') return COULD_NOT_COUNT_OWN_NOTES
    const [found] = await readOnce(client.db, ownNotesOnSharedFendleRead(id))
    return found?.count ?? 0
  } catch {
    return COULD_NOT_COUNT_OWN_NOTES
  }
}

/** `notes`: whether the person's own notes stay on the fendle or are taken off. */
type Leaving = { notes?: LeaveNotes; stillIn?: string | null; onLeft?: () => void }

async function leave(
  client: LibraryClient,
  target: ShareTarget,
  { notes, stillIn = null, onLeft }: Leaving,
): Promise<void> {
  const { kind } = target
  const leaving = changeWithMessage({
    change: async () => {
      // Upload new notes first, because the person's choice in `notes` applies to them too.
      await client.flush()
      await sharingApi.leave(target, notes)
      return true
    },
    did: stillIn === null ? `You left the ${kind}` : `You still have it in ${stillIn}`,
    failed: (error) =>
      sharingProblem(sharingFailureOf(error), { doing: `leave this ${kind}`, kind }),
  })
  const left = await withStatus(target.id, 'Leaving…', leaving)
  if (left) onLeft?.()
}
