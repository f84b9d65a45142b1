import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { type FendleTree, subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import type { SharingPerson } from '@fendles/core/sharing/people'

type Options = {
  tree: FendleTree<AnyFendle>
  /** The people with whom each fendle itself is shared. Shares of parent fendles aren't included. */
  people: ReadonlyMap<FendleId, readonly SharingPerson[]>
  from: FendleId
  /** All fendles that the note is on. */
  current: readonly FendleId[]
  writer: AccountId
  me: AccountId
}

/**
 * The fendles to which somebody else's note can be moved. Only fendles within the same share are offered, and only if
 * no additional people can see them, because the author chose who may read the note.
 */
export function moveTargets({ tree, people, from, current, writer, me }: Options): AnyFendle[] {
  const isWritersFendle = writer === tree.byId.get(from)?.ownerId
  // Find the shared fendle through which both the author and `me` see the note. If the author owns
  // `from`, that fendle is shared with `me`. Otherwise, it is shared with the author.
  const recipient = isWritersFendle ? me : writer
  const top = pathToFendle(tree.byId, from).findLast(({ id }) =>
    people.get(id)?.some(({ userId }) => userId === recipient),
  )
  if (!top) return []
  const viewersOf = (id: FendleId) =>
    pathToFendle(tree.byId, id).flatMap((one) =>
      (people.get(one.id) ?? []).map(({ userId }) => userId),
    )
  const currentViewers = new Set(viewersOf(from))
  return [...subtreeIds(tree, top.id)].flatMap((id) => {
    const fendle = tree.byId.get(id)
    const canGo = fendle && !current.includes(id) && fendle.role !== 'reader'
    return canGo && viewersOf(id).every((userId) => currentViewers.has(userId)) ? fendle : []
  })
}
