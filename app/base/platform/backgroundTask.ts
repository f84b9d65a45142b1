import type { BackgroundTasks } from './backgroundTaskPort'

/** Null where no feature needs background work. iPhones use `backgroundTask.ios.ts`. */
export const backgroundTasks: BackgroundTasks | null = null
