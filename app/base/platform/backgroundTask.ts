import type { BackgroundTasks } from './backgroundTaskPort'

/** Null where no feature needs the app to work unseen. */
export const backgroundTasks: BackgroundTasks | null = null
