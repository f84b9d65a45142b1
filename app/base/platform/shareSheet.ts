import type { ShareSheetPort } from './shareSheetPort'

/** Only on iPhones can the share sheet save by itself. Elsewhere, it opens the app. */
export const shareSheet: ShareSheetPort | null = null
