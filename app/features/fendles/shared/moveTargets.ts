import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import { type FendleTree, subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import type { SharingPerson } from '@fendles/core/wire/sharing'

type Asked = {
  tree: FendleTree<AnyFendle>
  /** The people with whom each fendle itself is shared. Shares of parent fendles aren't included. */
  people: ReadonlyMap<FendleId, readonly SharingPerson[]>
  from: FendleId
  writer: AccountId
  me: AccountId
}

/**
 * The fendles to which somebody else's note can be moved. Only fendles within the same share are offered, and only if
 * no additional people can see them, because the author chose who may read the note.
 */
export function moveTargets({ tree, people, from, writer, me }: Asked): AnyFendle[] {
  const isWriters = writer === tree.byId.get(from)?.ownerId
  // The share through which the note is here. If the author owns the fendle, that is this person's share, otherwise
  // the author's.
  const letIn = isWriters ? me : writer
  const top = walkBreadcrumb(tree.byId, from).findLast(({ id }) =>
    people.get(id)?.some(({ userId }) => userId === letIn),
  )
  if (!top) return []
  const viewersOf = (id: FendleId) =>
    walkBreadcrumb(tree.byId, id).flatMap((one) =>
      (people.get(one.id) ?? []).map(({ userId }) => userId),
    )
  const chosen = new Set(viewersOf(from))
  return [...subtreeIds(tree, top.id)].flatMap((id) => {
    const fendle = tree.byId.get(id)
    const canGo = fendle && id !== from && fendle.role !== 'reader'
    return canGo && viewersOf(id).every((userId) => chosen.has(userId)) ? fendle : []
  })
}
