export const DUPLICATE_SAVE_COPY = {
  sourcesLabel: 'SOURCES',
  accept: 'Good',
  declinePlaces: 'These are different places',
  newSourceTag: 'NEW',
}

/** A note or page that the thing was saved from. `isNew` marks sources that were just added. */
export type DuplicateSource = { id: string; label: string; isNew: boolean }

/** Throws unless there are both new and older sources, because anything else isn't a duplicate. */
export function assertDuplicateSources(sources: readonly DuplicateSource[]): void {
  const refuse = (reason: string) => {
    throw new Error(`a duplicate save joins new sources to older ones: ${reason}`)
  }
  if (sources.length < 2) refuse(`got ${sources.length} sources`)
  if (sources.every(({ isNew }) => !isNew)) refuse('no source is newly merged')
  if (sources.every(({ isNew }) => isNew)) refuse('every source is new, which is a first save')
}

export function duplicateSaveHeadline(thingName: string): string {
  const name = thingName.trim()
  if (name === '') throw new Error('duplicateSaveHeadline: thingName must not be empty')
  return `${name} — already on your fendles`
}
