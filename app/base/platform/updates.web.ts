import type { UpdatesPort } from './updatesPort'

/** A browser loads the newest app by itself. */
export const updates: UpdatesPort | null = null
