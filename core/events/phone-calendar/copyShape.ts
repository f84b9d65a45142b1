/** The format version of the links between events and their copies in the phone's calendar. */
const COPY_SHAPE = 1

/** If a newer version of the app wrote the links, this version must not sync the phone's calendar. */
export function isCopyShapeTooNew(copyShape: number | null): boolean {
  return copyShape !== null && copyShape > COPY_SHAPE
}
