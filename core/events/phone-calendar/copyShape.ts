/** The version of the format in which links to an outside calendar are stored. */
const COPY_SHAPE = 1

/** Whether a newer version of the app wrote the link. This version must then leave it alone. */
export function copyShapeNeedsUpdate(copyShape: number | null): boolean {
  return copyShape !== null && copyShape > COPY_SHAPE
}
