import { compareTexts } from '@fendles/core/values/compareTexts'
import type { RecentlyDeletedNote } from '@fendles/core/wire/recentlyDeleted'

/**
 * Adds the restored notes to the server's list of deleted notes again, so that no row disappears while the person looks
 * at the list. If a note has been deleted again since it was restored, the server's newer row is used.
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
