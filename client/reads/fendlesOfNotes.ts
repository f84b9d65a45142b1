type FendleIds = ReadonlyMap<string, readonly string[]>
type NoteWithThing = { itemId: string; entityId: string | null }

/** The fendles of each entry's note and then those of its thing. Notes on none are left out. */
export function categoryIdsForItemRows(
  entries: readonly NoteWithThing[],
  ofNotes: FendleIds,
  ofThings: FendleIds,
): Map<string, string[]> {
  const fendleIds = new Map<string, string[]>()
  for (const { itemId, entityId } of entries) {
    const ids = joined(ofNotes.get(itemId), entityId === null ? [] : ofThings.get(entityId))
    if (ids.length > 0) fendleIds.set(itemId, ids)
  }
  return fendleIds
}

/** The fendles of every note and then those of all its things. */
export function allCategoryIdsForItemRows(
  ofNotes: FendleIds,
  links: readonly { itemId: string; entityId: string }[],
  ofThings: FendleIds,
): Map<string, string[]> {
  const fendleIds = new Map([...ofNotes].map(([itemId, ids]) => [itemId, [...ids]]))
  for (const { itemId, entityId } of links) {
    const added = ofThings.get(entityId)
    if (added) fendleIds.set(itemId, joined(fendleIds.get(itemId), added))
  }
  return fendleIds
}

function joined(own: readonly string[] = [], added: readonly string[] = []): string[] {
  return [...own, ...added.filter((id) => !own.includes(id))]
}
