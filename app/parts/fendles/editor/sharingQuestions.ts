import { network } from '@fendles/app/base/platform/network'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { readFendleMove } from '@fendles/client/reads/sharing/libraryChanges'
import { notesOnFendleRead } from '@fendles/client/reads/sharing/notesOnFendle'
import { othersThan, peopleById, viewersOfFendlesRead } from '@fendles/client/reads/sharing/people'
import { readSight } from '@fendles/client/reads/sharing/whoSees'
import { Sql } from '@fendles/core/schema/sql'
import {
  deleteSharedFendleQuestion,
  moveIntoSharedQuestion,
} from '@fendles/core/sharing/fendleSharing'
import { sightWording } from '@fendles/core/sharing/sightWording'
import { at } from '@fendles/core/values/at'
import type { Decision } from '@fendles/core/wording/decision'
import type { Fendle } from '../fendleReads'

/** What to ask before a fendle goes that other people see. Null where nobody does. */
export async function questionBeforeDeleting(
  { db, userId }: LibraryClient,
  { id: fendleId, name }: Fendle,
): Promise<Decision | null> {
  const viewers = peopleById(await readOnce(db, viewersOfFendlesRead([fendleId])))
  const people = othersThan(userId, viewers.get(fendleId) ?? [])
  if (people.length === 0) return null
  // The fendles in it move up a level, out of what is shared with it.
  const isSharedItself = await db.get(Sql`SELECT 1 FROM share_people WHERE fendle_id = ?`, [
    fendleId,
  ])
  const scope = { fendleId, onlyHere: isSharedItself === null }
  const { own, added } = at(await readOnce(db, notesOnFendleRead(scope)), 0)
  return deleteSharedFendleQuestion({
    fendle: name,
    names: people.map((person) => person.name),
    notes: own + added,
    added,
  })
}

type Move = { fendle: Fendle; into: Pick<Fendle, 'id' | 'name'> | null }

/** What to ask before a fendle moves, and what to say after, where other people see it then or did. */
export async function sharingOfMove(
  { db, userId }: LibraryClient,
  { fendle, into }: Move,
): Promise<{ question: Decision | null; lostLine: string | null }> {
  if (userId === null) return { question: null, lostLine: null }
  const change = await readFendleMove(db, { fendleId: fendle.id, intoId: into?.id ?? null })
  const { gained, lost } = await readSight(db, { me: userId, change })
  const lostFendle = lost.map(({ name }) => name)
  return {
    question: moveIntoSharedQuestion({ fendle: fendle.name, into: into?.name ?? null, gained }),
    lostLine: sightWording({ lostFendle }, { isOffline: !network.isOnline() }),
  }
}
