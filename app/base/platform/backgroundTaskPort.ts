/** Work for which the phone wakes the app now and then, or starts it without a screen. */
export type BackgroundTasks = {
  /** Has to be called whenever the app starts, before anything else waits. */
  define(name: string, work: () => Promise<void>): void
  /** Asks the phone for turns, which come no more often than this. It fails on some phones. */
  register(name: string, everyMinutes: number): Promise<void>
}
