type RepeatEngine = typeof import('./repeatEngine').repeatEngine

let engine: Promise<RepeatEngine> | null = null

/** Loads the code for repeating events when it is first needed. If that fails, the next call tries again. */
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
