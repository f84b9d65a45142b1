type Ports = {
  currentState(): string
  subscribe(listener: (state: string) => void): void
}

export type ActivationSignal = ReturnType<typeof createActivationSignal>

/** Lets work wait until the app returns to the foreground. */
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
    after: (lastCount: number): Promise<void> =>
      count > lastCount
        ? Promise.resolve()
        : new Promise((wake) => waiters.push({ lastCount, wake })),
  }
}
