import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import { changeThingKind, undoKindChange } from '@fendles/client/writes/things/changeThingKind'
import { deleteSavedThing, restoreSavedThing } from '@fendles/client/writes/things/deleteSavedThing'
import { changeThingFendles } from '@fendles/client/writes/things/thingFilings'
import { ThingRuleError } from '@fendles/client/writes/things/thingRuleError'
import {
  markThingAgain,
  type StateBefore,
  setThingState,
} from '@fendles/client/writes/things/thingState'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { clipTitle } from '@fendles/core/note-titles/clipTitle'
import type { ThingKindDefinition } from '@fendles/core/things/kinds/defineThingKind'
import { thingKinds } from '@fendles/core/things/thingKinds'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { changeWithMessage, tellWithUndo } from '../../base/frame/changeWithMessage'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { network } from '../../base/platform/network'
import { fendleChangeWording } from '../fendles/fendleChangeWording'
import { fendleNamer } from '../fendles/fendleReads'

/** The maximum length of a name in a message. */
const MAX_NAME_LENGTH = 60

// Changes to a saved thing. These functions show their own error messages.

/** Sets a state such as "read" or "owned". Null removes the state and its date, and offers to undo that. */
export async function markThing(
  client: LibraryClient,
  { thingId, state, at = new Date() }: { thingId: ThingId; state: string | null; at?: Date },
): Promise<boolean> {
  const stateAt = state === null ? null : at.toISOString()
  const marking = client.write(setThingState, { thingId, state, stateAt })
  if (!(await succeedsOrShowsError(marking, whyNotSaved))) return false
  const before = await marking
  const removalMessage =
    state === null && before.state !== null && removalTextsOf(before)[before.state]
  if (removalMessage) {
    tellWithUndo({ did: removalMessage, undo: () => client.write(markThingAgain, before) })
  }
  return true
}

const removalTextsOf = ({ kind }: StateBefore): ThingKindDefinition['removalTextByState'] =>
  thingKinds[kind].removalTextByState

function whyNotSaved(error: unknown): string {
  return failure({
    verb: 'save',
    object: 'that',
    detail:
      error instanceof ThingRuleError ? 'this item changed since you opened it' : 'nothing changed',
  })
}

type FendleChoice = {
  thingId: ThingId
  before: readonly FendleId[]
  chosen: readonly FendleId[]
}

export async function fileThingWithUndo(
  client: LibraryClient,
  { thingId, before, chosen }: FendleChoice,
): Promise<void> {
  const added = chosen.filter((id) => !before.includes(id))
  const removed = before.filter((id) => !chosen.includes(id))
  if (added.length + removed.length === 0) return
  const named = await fendleNamer(client.db)
  const namesOf = (ids: readonly FendleId[]) => ids.map((id) => named(id).name)
  await changeWithMessage({
    change: () => client.write(changeThingFendles, { thingId, added, removed }),
    undo: (change) =>
      client.write(changeThingFendles, {
        thingId,
        added: change.removed,
        removed: change.added,
      }),
    did: fendleChangeWording(namesOf(added), namesOf(removed)),
    failed: failure({ verb: 'change', object: 'its fendles', detail: 'still as they were' }),
  })
}

export async function turnIntoTask(
  client: LibraryClient,
  { thingId, kind, name }: Pick<SavedThing, 'thingId' | 'kind' | 'name'>,
): Promise<void> {
  await changeWithMessage({
    change: () => client.write(changeThingKind, { thingId, from: kind, to: 'task' }),
    undo: (changed) => client.write(undoKindChange, changed),
    did({ wasOnNote }) {
      const onNote = wasOnNote ? 'on its note' : undefined
      return receipt({
        did: `“${clipTitle(name, MAX_NAME_LENGTH)}” is a task`,
        detail: network.isOnline() ? onNote : 'on this phone, not sent yet',
      })
    },
    failed: whyNotChanged,
    undoFailed: whyNotChanged,
  })
}

/** Errors from our own rules already contain a sentence for the person. */
export function whyNotChanged(error: unknown): string {
  if (error instanceof ThingRuleError) return error.message
  return failure({ verb: 'change', object: 'that' })
}

export type DeleteWording = { did: string; undone: string; failed: string; undoFailed?: string }

/** The thing's notes are kept. */
export async function deleteThingWithUndo(
  client: LibraryClient,
  { thingId, name }: Pick<SavedThing, 'thingId' | 'name'>,
  wording: DeleteWording = deleteWording(name),
): Promise<void> {
  await changeWithMessage({
    change: () => client.write(deleteSavedThing, thingId),
    undo: (deleted) => client.write(restoreSavedThing, deleted),
    ...wording,
    did: (deleted) =>
      receipt({
        did: wording.did,
        detail: !deleted.isEvent && deleted.timers.length > 0 ? 'timers stopped' : '',
      }),
  })
}

function deleteWording(name: string): DeleteWording {
  const called = `“${clipTitle(name, MAX_NAME_LENGTH)}”`
  return {
    did: `Deleted ${called}`,
    undone: receipt({ did: `${called} is back` }),
    failed: failure({ verb: 'delete', object: 'that', detail: 'nothing was removed' }),
  }
}
