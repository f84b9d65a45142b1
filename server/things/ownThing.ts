import type { NoteId } from '@fendles/core/ids/recordId'
import { littleMoreThanLink } from '@fendles/core/links/littleMoreThanLink'
import { sameAddress } from '@fendles/core/links/webAddress'
import { note_sources, thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { pageOfThing } from '@fendles/core/things/pageOfThing'
import { refreshNote } from '../notes/changeNoteText'
import { placeInLink } from '../places/placeInLink'
import type { AccountRows } from '../storage/accountRows'
import { saveFoundThing } from './saveFoundThing'
import { writeDetails } from './thingDetails'
import type { PageThing } from './thingOnPage'

type Context = { rows: AccountRows; now: string }

/**
 * Saves a note's own thing, which is the book or other thing on the web page that the note links to. For a map link,
 * saves the place it points to.
 */
export function saveOwnThing(
  context: Context,
  { noteId, link }: { noteId: NoteId; link: string },
  onPage: Omit<PageThing, 'pictures'> | null,
): void {
  const { rows, now } = context
  const note = refreshNote(rows, noteId, now)
  if (!note) return
  const earlierLink = ownLinks(rows, noteId)[0] ?? linkToFormerProduct(rows, noteId, link)
  const thing = onPage ?? placeInLink(note, link, rows.find(note_sources, noteId)?.title ?? null)
  const isWanted = earlierLink || !onPage?.needsOwnNote || littleMoreThanLink(note.content, link)
  if (!thing || !isWanted) return
  const earlierThing = earlierLink && rows.find(things, earlierLink.entity_id)
  // Pages about places used to be saved as websites. Such a website stays, and the place is added next to it.
  const keepsWebsite = thing.kind === 'place' && earlierThing && earlierThing.kind !== 'place'
  const asOwnThing = keepsWebsite
    ? {}
    : ({ earlierId: earlierLink?.entity_id, foundIn: 'source' } as const)
  saveFoundThing(context, note, { ...thing, ...asOwnThing })
}

/** Called when a note's link has been changed or removed. */
export function unlinkOwnThing({ rows, now }: Context, noteId: NoteId): void {
  for (const { id, deleted_at, created_by } of ownLinks(rows, noteId)) {
    // Keep thing links that the person added or deleted. A deleted one prevents the thing from being added again.
    if (deleted_at !== null || created_by === 'user') {
      rows.update(thingLinks, id, { found_in: 'note', updated_at: now })
    } else rows.remove(thingLinks, id)
  }
}

export function markUnavailable(context: Context, noteId: NoteId): void {
  for (const { entity_id } of ownLinks(context.rows, noteId)) {
    const thing = context.rows.find(things, entity_id)
    if (thing?.kind === 'website') writeDetails(context, thing, { unavailable: true })
  }
}

export function hasOwnThing(rows: AccountRows, noteId: NoteId): boolean {
  return ownLinks(rows, noteId).length > 0
}

/** If the person has turned the product on the page into a task, the product must not be saved again. */
function linkToFormerProduct(rows: AccountRows, noteId: NoteId, page: string) {
  return rows.where(thingLinks, Sql`"item_id" = ?`, noteId).find(({ entity_id }) => {
    const thing = rows.find(things, entity_id)
    if (thing?.kind !== 'task') return false
    return sameAddress(pageOfThing('product', JSON.parse(thing.attributes)), page)
  })
}

function ownLinks(rows: AccountRows, noteId: NoteId) {
  return rows.where(thingLinks, Sql`"item_id" = ? AND "found_in" = 'source'`, noteId)
}
