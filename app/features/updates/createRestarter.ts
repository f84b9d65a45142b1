import { createWatchedValue } from '@fendles/core/values/createWatchedValue'

/** What a restart would cut off. */
export type Busy = { isBusy(): boolean; subscribe(listener: () => void): () => void }

/** "waiting": as soon as nothing is cut off by it. */
type RestartState = 'none' | 'waiting' | 'restarting'

export type Restarter = ReturnType<typeof createRestarter>

/** Starts the app again at a moment when nothing is lost by it. */
export function createRestarter(restart: () => Promise<void>, busy: Busy) {
  const state = createWatchedValue<RestartState>('none')
  let onFailed = () => {}

  async function restartWhenFree(): Promise<void> {
    if (state.get() !== 'waiting' || busy.isBusy()) return
    state.set('restarting')
    try {
      await restart()
    } catch {
      state.set('none')
      onFailed()
    }
  }

  busy.subscribe(restartWhenFree)

  return {
    getState: state.get,
    subscribe: state.subscribe,

    /** `failed` is called where the app goes on as it was. */
    request(failed = () => {}): void {
      if (state.get() !== 'none') return
      onFailed = failed
      state.set('waiting')
      void restartWhenFree()
    },

    /** Nothing more can stop a restart that has begun. */
    forget(): void {
      if (state.get() === 'waiting') state.set('none')
    },
  }
}
