import { network } from '@fendles/app/base/platform/network'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readFendleMove } from '@fendles/client/reads/sharing/libraryChanges'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import { accessWording } from '@fendles/core/sharing/accessWording'
import { moveIntoSharedQuestion } from '@fendles/core/sharing/fendleSharing'
import type { Decision } from '@fendles/core/wording/decision'
import type { Fendle } from '../fendleReads'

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
