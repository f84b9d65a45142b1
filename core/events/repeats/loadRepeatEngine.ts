type RepeatEngine = typeof import('./repeatEngine').repeatEngine

let engine: Promise<RepeatEngine> | null = null

/** One engine for the life of the app; a failed load is tried again at the next need. */
export function loadRepeatEngine(): Promise<RepeatEngine> {
  engine ??= import('./repeatEngine').then(
    (module) => module.repeatEngine,
    (error: unknown) => {
      engine = null
      throw error
    },
  )
  return engine
}
