/** How links to an outside calendar are written. This version of the app knows the first way. */
const COPY_SHAPE = 1

/** Whether a newer version of the app wrote them, which then has to keep them. */
export function copyShapeNeedsUpdate(copyShape: number | null): boolean {
  return copyShape !== null && copyShape > COPY_SHAPE
}
