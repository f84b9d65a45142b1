import type { NewOperation } from '../wire/operations'
import type { RestoreCategoryBody } from '../wire/restoreFendle'
import { FENDLE_GONE_PROBLEM, type RuleFendle } from './fendleRules'
import { isInboxFendle } from './inboxFendle'

export const NO_INBOX_PROBLEM =
  'Could not find the Inbox, so notes on this fendle have nowhere to go. Try again after the next sync.'

type AssignedBy = 'user' | 'llm'
type FendleLink = { categoryId: string; deletedAt: string | null }

export type FendleDeleteInput = {
  /** Null when it is missing or already deleted. */
  fendle: RuleFendle | null
  childIds: readonly string[]
  /** The notes on it, each with all the links it ever had to a fendle. */
  notes: readonly { itemId: string; assignedBy: AssignedBy; links: readonly FendleLink[] }[]
  places: readonly { entityId: string; assignedBy: AssignedBy }[]
  inboxId: string | null
}

export type FendleDeletePlan = {
  ops: NewOperation[]
  reparentedChildIds: string[]
  reparentedTo: string | null
  removedMemberships: { itemId: string; assignedBy: AssignedBy }[]
  movedToInboxItemIds: string[]
  removedEntityFiles: { entityId: string; assignedBy: AssignedBy }[]
  /** Null when no note goes there. */
  inboxId: string | null
  /** What puts the fendle back. */
  restore: RestoreCategoryBody
}

export type FendleDeleteResult =
  | { ok: true; plan: FendleDeletePlan }
  | { ok: false; reason: 'gone' | 'inbox' | 'no-inbox'; problem: string }

/** A deleted fendle takes nothing with it: what it held moves up, or to the Inbox. */
export function planFendleDelete(input: FendleDeleteInput): FendleDeleteResult {
  const { fendle, childIds, notes, places } = input
  if (fendle === null) return { ok: false, reason: 'gone', problem: FENDLE_GONE_PROBLEM }
  if (isInboxFendle(fendle)) {
    return { ok: false, reason: 'inbox', problem: 'The Inbox can’t be deleted.' }
  }

  const movedToInboxItemIds = notes
    .filter(({ links }) => fendleIdsOfLinks(links).every((id) => id === fendle.id))
    .map(({ itemId }) => itemId)
  const inboxId = movedToInboxItemIds.length > 0 ? input.inboxId : null
  if (movedToInboxItemIds.length > 0 && inboxId === null) {
    return { ok: false, reason: 'no-inbox', problem: NO_INBOX_PROBLEM }
  }

  const removedMemberships = notes.map(({ itemId, assignedBy }) => ({ itemId, assignedBy }))
  const removedEntityFiles = places.map(({ entityId, assignedBy }) => ({ entityId, assignedBy }))
  const inboxRemovals =
    inboxId === null ? [] : movedToInboxItemIds.map((itemId) => ({ itemId, inboxId }))
  return {
    ok: true,
    plan: {
      ops: deleteOps(fendle, input, inboxRemovals),
      reparentedChildIds: [...childIds],
      reparentedTo: fendle.parentId,
      removedMemberships,
      movedToInboxItemIds,
      removedEntityFiles,
      inboxId,
      restore: {
        childIds: [...childIds],
        memberships: removedMemberships,
        inboxRemovals,
        entityFiles: removedEntityFiles,
      },
    },
  }
}

/** The fendles that a note is on now. */
export function fendleIdsOfLinks(links: readonly FendleLink[]): string[] {
  return links.filter(({ deletedAt }) => deletedAt === null).map(({ categoryId }) => categoryId)
}

/** The fendle's own delete comes last, when nothing depends on it any more. */
function deleteOps(
  { id, parentId }: RuleFendle,
  { childIds, notes, places }: FendleDeleteInput,
  toInbox: readonly { itemId: string; inboxId: string }[],
): NewOperation[] {
  const filing = { categoryId: id, assignedBy: 'user' as const }
  return [
    ...childIds.map(
      (entityId): NewOperation => ({
        entity: 'category',
        entityId,
        op: 'upsert',
        payload: { parentId },
      }),
    ),
    ...notes.map(
      ({ itemId }): NewOperation => ({
        entity: 'item_category',
        entityId: itemId,
        op: 'delete',
        payload: filing,
      }),
    ),
    ...places.map(
      ({ entityId }): NewOperation => ({
        entity: 'entity_category',
        entityId,
        op: 'delete',
        payload: filing,
      }),
    ),
    ...toInbox.map(
      ({ itemId, inboxId }): NewOperation => ({
        entity: 'item_category',
        entityId: itemId,
        op: 'upsert',
        payload: { categoryId: inboxId, assignedBy: 'user' },
      }),
    ),
    { entity: 'category', entityId: id, op: 'delete', payload: {} },
  ]
}
