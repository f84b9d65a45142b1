type Steps = {
  send(on: boolean): Promise<unknown>
  /** Remembers what the server accepted. */
  keep(value: '1' | '0'): Promise<void>
}

/**
 * Makes the setter of a yes/no setting whose truth is on the server. Quick changes reach the server
 * one by one, in their order, and a failed one holds up none behind it.
 */
export function serverSetting({ send, keep }: Steps): (on: boolean) => Promise<void> {
  let latest: Promise<void> = Promise.resolve()
  return (on) => {
    const change = latest.then(async () => {
      await send(on)
      await keep(on ? '1' : '0')
    })
    latest = change.catch(() => {})
    return change
  }
}
