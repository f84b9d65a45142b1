/**
 * In browsers a list measures itself as it is seen. One that opened in a smaller tab would keep that
 * width, and stand beside its column.
 */
export const SCENE_SCALE = 1
