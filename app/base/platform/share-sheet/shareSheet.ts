import type { ShareSheetPort } from './shareSheetPort'

/**
 * On iPhones, the share sheet can save texts and links itself (`shareSheet.ios.ts`). Elsewhere, sharing opens the app.
 */
export const shareSheet: ShareSheetPort | null = null
