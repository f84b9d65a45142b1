/** The initial scale of a tab that comes to the front. */
export const SCENE_SCALE = 0.96
