import { compareTexts } from '@fendles/core/values/compareTexts'
import type { RecentlyDeletedNote } from '@fendles/core/wire/recentlyDeleted'

/** Keeps restored notes at their place in the list, marked as restored. The order is the server's. */
export function withRestored(
  deleted: readonly RecentlyDeletedNote[],
  restored: ReadonlyMap<string, RecentlyDeletedNote>,
): RecentlyDeletedNote[] {
  const others = deleted.filter(({ id }) => !restored.has(id))
  return [...others, ...restored.values()].sort(
    (a, b) => compareTexts(b.deletedAt, a.deletedAt) || compareTexts(b.id, a.id),
  )
}
