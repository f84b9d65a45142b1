/** The words and measures of the sheet that says: this is in your library already. */
export const DUPLICATE_SAVE_COPY = {
  sourcesLabel: 'SOURCES',
  accept: 'Good',
  declinePlaces: 'These are different places',
  newSourceTag: 'NEW',
}

export const SAVED_OBJECT_PREVIEW = {
  height: 64,
  thumbSize: 40,
  thumbRadius: 4,
  thumbX: 15,
  textX: 67,
  titleTop: 12,
  metaLineHeight: 16,
}
export const SOURCES_LABEL_HEIGHT = 30
export const SOURCE_ROW_HEIGHT = 46

/** A note or page that the thing was saved from; `isNew` marks what was just merged into it. */
export type DuplicateSource = { id: string; label: string; isNew: boolean }

/** A duplicate has an older source and a new one; anything else is not this sheet's to show. */
export function assertDuplicateSources(sources: readonly DuplicateSource[]): void {
  const refuse = (reason: string) => {
    throw new Error(`a duplicate save joins new sources to older ones: ${reason}`)
  }
  if (sources.length < 2) refuse(`got ${sources.length} sources`)
  if (sources.every(({ isNew }) => !isNew)) refuse('no source is newly merged')
  if (sources.every(({ isNew }) => isNew)) refuse('every source is new, which is a first save')
}

export function duplicateSaveHeadline(objectName: string): string {
  const name = objectName.trim()
  if (name === '') throw new Error('duplicateSaveHeadline: objectName must not be empty')
  return `${name} — already on your fendles`
}

export function duplicateSaveContentHeight(sourceCount: number): number {
  if (!Number.isInteger(sourceCount) || sourceCount < 2)
    throw new Error(
      `duplicateSaveContentHeight: sourceCount must be an integer ≥ 2, got ${sourceCount}`,
    )
  return SAVED_OBJECT_PREVIEW.height + SOURCES_LABEL_HEIGHT + SOURCE_ROW_HEIGHT * sourceCount
}
