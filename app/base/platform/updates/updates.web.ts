import type { UpdatesPort } from './updatesPort'

/** Browsers load new versions by themselves. */
export const updates: UpdatesPort | null = null
