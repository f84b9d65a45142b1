import { vi } from 'vitest'

/**
 * Lets a test be in another time zone until `vi.restoreAllMocks`. The environment's `TZ` changes nothing
 * in the threads that tests run in.
 */
export function stubDeviceZone(timeZone: string): void {
  const { resolvedOptions } = Intl.DateTimeFormat.prototype
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockImplementation(function (
    this: Intl.DateTimeFormat,
  ) {
    return { ...resolvedOptions.call(this), timeZone }
  })
}
