import type { UpdatesPort } from './updatesPort'

/** Browsers always load the latest version. */
export const updates: UpdatesPort | null = null
