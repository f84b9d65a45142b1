/** In points, without the phone's status bar. */
export const VIEWER_BAR_HEIGHT = 48
