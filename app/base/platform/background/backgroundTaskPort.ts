/** Work for which the system occasionally wakes the app or starts it without a screen. */
export type BackgroundTasks = {
  /** Must be called synchronously whenever the app starts. */
  define(name: string, work: () => Promise<void>): void
  /** Asks the system to run the task, at most this often. Fails on some phones. */
  register(name: string, everyMinutes: number): Promise<void>
}
