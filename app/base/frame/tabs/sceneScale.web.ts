/** In browsers, a list would measure itself at the smaller size and keep that width. */
export const SCENE_SCALE = 1
