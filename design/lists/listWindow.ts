/** For long lists: how far beyond the screen rows are rendered, and how many at a time. */
export const LIST_WINDOW_PROPS = {
  windowSize: 5,
  initialNumToRender: 15,
  maxToRenderPerBatch: 20,
  updateCellsBatchingPeriod: 50,
}
