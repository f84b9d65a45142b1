import type { FendleId, NoteId, ThingId } from '../ids/recordId'
import type { AssignedBy } from '../schema/assignedBy'
import type { NewOperation } from '../wire/operations'
import type { RestoreFendleBody } from '../wire/restoreFendle'
import { FENDLE_GONE_PROBLEM, type RuleFendle } from './fendleRules'
import { isInboxFendle } from './inboxFendle'
import { nameAfterMove } from './nameAfterMove'

export const INBOX_STAYS_PROBLEM = 'The Inbox can’t be deleted.'
const NO_INBOX_PROBLEM =
  'Could not find the Inbox, so notes on this fendle have nowhere to go. Try again after the next sync.'

type FendleLink = { fendleId: FendleId; deletedAt: string | null }

type NamedFendle = Pick<RuleFendle, 'id' | 'name'>

export type FendleDeleteInput = {
  /** Null if it is missing or already deleted. */
  fendle: RuleFendle | null
  children: readonly NamedFendle[]
  siblings: readonly NamedFendle[]
  /** `links` includes fendles that the note was taken off. */
  notes: readonly { noteId: NoteId; assignedBy: AssignedBy; links: readonly FendleLink[] }[]
  things: readonly { thingId: ThingId; assignedBy: AssignedBy }[]
  inboxId: FendleId | null
}

type FendleDeletePlan = {
  ops: NewOperation[]
  reparentedChildIds: string[]
  reparentedTo: FendleId | null
  /** Children that get a new name because theirs is already used in their new place. */
  renamedChildren: NamedFendle[]
  movedToInboxNoteIds: NoteId[]
  /** Null if no note moves there. */
  inboxId: FendleId | null
  /** The request that undoes the deletion. */
  restore: RestoreFendleBody
}

type FendleDeleteResult =
  | { ok: true; plan: FendleDeletePlan }
  | { ok: false; reason: 'gone' | 'inbox' | 'no-inbox'; problem: string }

/**
 * Deleting a fendle never deletes its contents. The fendles inside it move up a level, and notes that are on no other
 * fendle move to the Inbox.
 */
export function planFendleDelete(input: FendleDeleteInput): FendleDeleteResult {
  const { fendle, children, notes, things } = input
  if (fendle === null) return { ok: false, reason: 'gone', problem: FENDLE_GONE_PROBLEM }
  if (isInboxFendle(fendle)) {
    return { ok: false, reason: 'inbox', problem: INBOX_STAYS_PROBLEM }
  }

  const movedToInboxNoteIds = notes
    .filter(({ links }) => fendleIdsOfLinks(links).every((id) => id === fendle.id))
    .map(({ noteId }) => noteId)
  const inboxId = movedToInboxNoteIds.length > 0 ? input.inboxId : null
  if (movedToInboxNoteIds.length > 0 && inboxId === null) {
    return { ok: false, reason: 'no-inbox', problem: NO_INBOX_PROBLEM }
  }
  const toInbox = inboxId === null ? [] : movedToInboxNoteIds.map((noteId) => ({ noteId, inboxId }))

  const childIds = children.map(({ id }) => id)
  const renamedChildren = childrenToRename(fendle, input)
  return {
    ok: true,
    plan: {
      ops: deleteOps(fendle, input, { toInbox, renamedChildren }),
      reparentedChildIds: childIds,
      reparentedTo: fendle.parentId,
      renamedChildren,
      movedToInboxNoteIds,
      inboxId,
      restore: {
        childIds,
        childNames: Object.fromEntries(children.map(({ id, name }) => [id, name])),
        memberships: notes.map(({ noteId, assignedBy }) => ({ itemId: noteId, assignedBy })),
        inboxRemovals: toInbox.map(({ noteId, inboxId }) => ({ itemId: noteId, inboxId })),
        entityFiles: things.map(({ thingId, assignedBy }) => ({ entityId: thingId, assignedBy })),
      },
    },
  }
}

function fendleIdsOfLinks(links: readonly FendleLink[]): string[] {
  return links.filter(({ deletedAt }) => deletedAt === null).map(({ fendleId }) => fendleId)
}

function childrenToRename(
  { id, name: from, parentId }: RuleFendle,
  { children, siblings }: FendleDeleteInput,
): NamedFendle[] {
  const names = [...siblings, ...children].filter((fendle) => fendle.id !== id)
  return children.flatMap((child) => {
    const siblingNames = names.filter((fendle) => fendle.id !== child.id).map(({ name }) => name)
    const name = nameAfterMove({ name: child.name, from, parentId, siblingNames })
    return name === child.name ? [] : [{ id: child.id, name }]
  })
}

type Moves = {
  toInbox: readonly { noteId: NoteId; inboxId: FendleId }[]
  renamedChildren: readonly NamedFendle[]
}

/** The fendle itself is deleted last, when nothing refers to it any more. */
function deleteOps(
  { id, parentId }: RuleFendle,
  { children, notes, things }: FendleDeleteInput,
  { toInbox, renamedChildren }: Moves,
): NewOperation[] {
  const newNames = new Map(renamedChildren.map((child) => [child.id, child.name]))
  const filing = { categoryId: id, assignedBy: 'user' as const }
  return [
    ...children.map((child): NewOperation => {
      const name = newNames.get(child.id)
      const move = { parentId, onlyIfIn: id }
      const payload = name === undefined ? move : { ...move, name }
      return { entity: 'category', entityId: child.id, op: 'upsert', payload }
    }),
    ...notes.map(
      ({ noteId }): NewOperation => ({
        entity: 'item_category',
        entityId: noteId,
        op: 'delete',
        payload: filing,
      }),
    ),
    ...things.map(
      ({ thingId }): NewOperation => ({
        entity: 'entity_category',
        entityId: thingId,
        op: 'delete',
        payload: filing,
      }),
    ),
    ...toInbox.map(
      ({ noteId, inboxId }): NewOperation => ({
        entity: 'item_category',
        entityId: noteId,
        op: 'upsert',
        payload: { categoryId: inboxId, assignedBy: 'user' },
      }),
    ),
    { entity: 'category', entityId: id, op: 'delete', payload: {} },
  ]
}
