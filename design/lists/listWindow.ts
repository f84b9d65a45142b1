/** How many rows long lists render in advance. */
export const LIST_WINDOW_PROPS = {
  windowSize: 5,
  initialNumToRender: 15,
  maxToRenderPerBatch: 20,
  updateCellsBatchingPeriod: 50,
}
