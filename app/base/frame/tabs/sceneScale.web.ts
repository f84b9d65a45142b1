/**
 * On the web, the app's tabs keep their full size while switching. A list that was measured in a shrunk tab would keep
 * its small width.
 */
export const SCENE_SCALE = 1
