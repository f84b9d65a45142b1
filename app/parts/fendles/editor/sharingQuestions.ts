import { network } from '@fendles/app/base/platform/network'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { readFendleMove } from '@fendles/client/reads/sharing/libraryChanges'
import { notesOnFendleRead } from '@fendles/client/reads/sharing/notesOnFendle'
import { peopleExcept, viewersOfFendlesRead } from '@fendles/client/reads/sharing/people'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import { accessWording } from '@fendles/core/sharing/accessWording'
import {
  deleteSharedFendleQuestion,
  moveIntoSharedQuestion,
} from '@fendles/core/sharing/fendleSharing'
import { dedupePeople, viewersThroughParent } from '@fendles/core/sharing/people'
import { at } from '@fendles/core/values/at'
import type { Decision } from '@fendles/core/wording/decision'
import type { Fendle } from '../fendleReads'

/** Null if nobody else can see the fendle. */
export async function questionBeforeDeleting(
  { db, userId }: Pick<LibraryClient, 'db' | 'userId'>,
  { id: fendleId, name }: Pick<Fendle, 'id' | 'name'>,
): Promise<Decision | null> {
  const viewers = await readOnce(db, viewersOfFendlesRead([fendleId]))
  const people = peopleExcept(userId, dedupePeople(viewers))
  if (people.length === 0) return null
  // Fendles nested in the deleted one move to its parent. If all viewers can see the parent too,
  // they lose only the notes directly on the deleted fendle.
  const onlyHere = viewersThroughParent(viewers).length === people.length
  const { own, added } = at(await readOnce(db, notesOnFendleRead({ fendleId, onlyHere })), 0)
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
