import type { ShareSheetPort } from './shareSheetPort'

/** Only on iPhones the share sheet can save by itself. Elsewhere a share opens the app. */
export const shareSheet: ShareSheetPort | null = null
