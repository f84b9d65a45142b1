import { network } from '@fendles/app/base/platform/network'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { readFendleMove } from '@fendles/client/reads/sharing/libraryChanges'
import { notesOnFendleRead } from '@fendles/client/reads/sharing/notesOnFendle'
import {
  peopleById,
  peopleExcept,
  viewersOfFendlesRead,
} from '@fendles/client/reads/sharing/people'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import { Sql } from '@fendles/core/schema/sql'
import { accessWording } from '@fendles/core/sharing/accessWording'
import {
  deleteSharedFendleQuestion,
  moveIntoSharedQuestion,
} from '@fendles/core/sharing/fendleSharing'
import { at } from '@fendles/core/values/at'
import type { Decision } from '@fendles/core/wording/decision'
import type { Fendle } from '../fendleReads'

/** Null if nobody else can see the fendle. */
export async function questionBeforeDeleting(
  { db, userId }: LibraryClient,
  { id: fendleId, name }: Fendle,
): Promise<Decision | null> {
  const viewers = peopleById(await readOnce(db, viewersOfFendlesRead([fendleId])))
  const people = peopleExcept(userId, viewers.get(fendleId) ?? [])
  if (people.length === 0) return null
  // If this fendle itself is shared, people also lose its nested fendles, which move up one level.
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

/** The confirmation before a move and the message after it, if other people gain or lose access. */
export async function sharingOfMove(
  { db, userId }: LibraryClient,
  { fendle, into }: Move,
): Promise<{ question: Decision | null; lostLine: string | null }> {
  if (userId === null) return { question: null, lostLine: null }
  const change = await readFendleMove(db, { fendleId: fendle.id, intoId: into?.id ?? null })
  const { gained, lost } = await readAccessChange(db, { me: userId, change })
  const lostNames = lost.map(({ name }) => name)
  return {
    question: moveIntoSharedQuestion({ fendle: fendle.name, into: into?.name ?? null, gained }),
    lostLine: accessWording({ lostFendle: lostNames }, { isOffline: !network.isOnline() }),
  }
}
