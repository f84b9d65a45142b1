/** Browsers have their permission settings in the address bar. */
export const openAppSettings: (() => void) | null = null
