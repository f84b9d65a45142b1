/** Tabs don't shrink in browsers, because lists would measure themselves while shrunk and keep that width. */
export const SCENE_SCALE = 1
