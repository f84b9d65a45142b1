/** Browsers switch tabs without shrinking them. A list that was measured in a shrunk tab would keep its small width. */
export const SCENE_SCALE = 1
