type RepeatEngine = typeof import('./repeatEngine').repeatEngine

let engine: Promise<RepeatEngine> | null = null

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
