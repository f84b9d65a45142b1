import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import { type FendleTree, subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import type { SharingPerson } from '@fendles/core/wire/sharing'

type Asked = {
  tree: FendleTree<AnyFendle>
  /** By fendle, those with whom it is shared itself. */
  people: ReadonlyMap<FendleId, readonly SharingPerson[]>
  from: FendleId
  writer: AccountId
  me: AccountId
}

/**
 * Where somebody else's note can go from a fendle: to what lies in the same share, because its writer
 * chose those people and no others.
 */
export function moveTargets({ tree, people, from, writer, me }: Asked): AnyFendle[] {
  const isWriters = writer === tree.byId.get(from)?.ownerId
  // On own fendles the writer has no share. There it's the one that lets the person in.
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
