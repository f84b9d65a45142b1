/** A browser asks again by itself, and has its settings beside the address. */
export const openAppSettings: (() => void) | null = null
