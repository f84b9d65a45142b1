type Ports = {
  /** "active" while the app is in the foreground. */
  currentState(): string
  subscribe(listener: (state: string) => void): void
}

export type ActivationSignal = ReturnType<typeof createActivationSignal>

/** Counts how often the app has come to the foreground. With `after`, work can wait until that happens again. */
export function createActivationSignal({ currentState, subscribe }: Ports) {
  let count = 0
  let state = currentState()
  let waiters: { lastCount: number; wake(): void }[] = []

  subscribe((next) => {
    const cameBack = next === 'active' && state !== 'active'
    state = next
    if (!cameBack) return
    count += 1
    const woken = waiters.filter(({ lastCount }) => lastCount < count)
    waiters = waiters.filter(({ lastCount }) => lastCount >= count)
    for (const { wake } of woken) wake()
  })

  return {
    count: () => count,
    isActive: () => state === 'active',
    /** Waits until the count is greater than `lastCount`. */
    after: (lastCount: number): Promise<void> =>
      count > lastCount
        ? Promise.resolve()
        : new Promise((wake) => waiters.push({ lastCount, wake })),
  }
}
