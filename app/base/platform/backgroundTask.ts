import type { BackgroundTasks } from './backgroundTaskPort'

/** Null if the platform doesn't support background work, or no feature needs it. */
export const backgroundTasks: BackgroundTasks | null = null
