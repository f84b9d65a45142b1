/** How small a tab is before it comes to the front. */
export const SCENE_SCALE = 0.96
