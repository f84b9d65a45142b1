/** In points, without the phone's own bar. */
export const VIEWER_BAR_HEIGHT = 48
