import { createObservableValue } from '@fendles/core/values/createObservableValue'

/** Work that a restart would interrupt. */
export type Busy = { isBusy(): boolean; subscribe(listener: () => void): () => void }

/** "waiting" means that the app will restart once nothing would be interrupted. */
type RestartState = 'none' | 'waiting' | 'restarting'

export type Restarter = ReturnType<typeof createRestarter>

export function createRestarter(restart: () => Promise<void>, busy: Busy) {
  const state = createObservableValue<RestartState>('none')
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

    /** `failed` is called if the restart didn't work. */
    request(failed = () => {}): void {
      if (state.get() !== 'none') return
      onFailed = failed
      state.set('waiting')
      void restartWhenFree()
    },

    /** Cancels a restart that hasn't started yet. */
    forget(): void {
      if (state.get() === 'waiting') state.set('none')
    },
  }
}
