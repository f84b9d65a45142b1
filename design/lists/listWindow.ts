/** How far ahead long lists of library rows draw. */
export const LIST_WINDOW_PROPS = {
  windowSize: 5,
  initialNumToRender: 15,
  maxToRenderPerBatch: 20,
  updateCellsBatchingPeriod: 50,
}
