/** What a restart would cut off. */
export type Busy = { isBusy(): boolean; subscribe(listener: () => void): () => void }

/** "waiting": as soon as nothing is cut off by it. */
type RestartState = 'none' | 'waiting' | 'restarting'

export type Restarter = ReturnType<typeof createRestarter>

/** Starts the app again at a moment when nothing is lost by it. */
export function createRestarter(restart: () => Promise<void>, busy: Busy) {
  const listeners = new Set<() => void>()
  let state: RestartState = 'none'
  let onFailed = () => {}

  function set(next: RestartState): void {
    state = next
    for (const listener of [...listeners]) listener()
  }

  async function restartWhenFree(): Promise<void> {
    if (state !== 'waiting' || busy.isBusy()) return
    set('restarting')
    try {
      await restart()
    } catch {
      set('none')
      onFailed()
    }
  }

  busy.subscribe(restartWhenFree)

  return {
    getState: () => state,
    subscribe: (listener: () => void) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },

    /** `failed` is called where the app goes on as it was. */
    request(failed = () => {}): void {
      if (state !== 'none') return
      onFailed = failed
      set('waiting')
      void restartWhenFree()
    },

    /** Nothing more can stop a restart that has begun. */
    forget(): void {
      if (state === 'waiting') set('none')
    },
  }
}
