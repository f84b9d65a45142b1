import { compareTexts } from '@fendles/core/values/compareTexts'
import type { RecentlyDeletedNote } from '@fendles/core/wire/recentlyDeleted'

/**
 * Keeps restored notes at their place in the list. Notes that have been deleted again since then are as the server
 * sends them. The order is the server's.
 */
export function withRestored(
  deleted: readonly RecentlyDeletedNote[],
  restored: ReadonlyMap<string, RecentlyDeletedNote>,
): RecentlyDeletedNote[] {
  const others = deleted.filter(({ id, deletedAt }) => {
    const before = restored.get(id)?.deletedAt
    return before === undefined || before < deletedAt
  })
  const otherIds = new Set(others.map(({ id }) => id))
  const back = [...restored.values()].filter(({ id }) => !otherIds.has(id))
  return [...others, ...back].sort(
    (a, b) => compareTexts(b.deletedAt, a.deletedAt) || compareTexts(b.id, a.id),
  )
}
