/** For long lists: renders only rows near the visible part, in batches. */
export const LIST_WINDOW_PROPS = {
  windowSize: 5,
  initialNumToRender: 15,
  maxToRenderPerBatch: 20,
  updateCellsBatchingPeriod: 50,
}
