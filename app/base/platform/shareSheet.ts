import type { ShareSheetPort } from './shareSheetPort'

/** Only on iPhones it saves by itself: elsewhere a share opens the app. */
export const shareSheet: ShareSheetPort | null = null
