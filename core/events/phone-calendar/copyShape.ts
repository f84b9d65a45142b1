/** The format version in which a connection stores its links to an outside calendar. */
const COPY_SHAPE = 1

/** Whether a newer version of the app wrote a connection's links. This version must then leave them alone. */
export function isCopyShapeTooNew(copyShape: number | null): boolean {
  return copyShape !== null && copyShape > COPY_SHAPE
}
