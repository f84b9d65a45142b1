import { vi } from 'vitest'

/**
 * Sets the device's time zone until `vi.restoreAllMocks`. Setting `TZ` has no effect in worker threads, where some
 * tests run.
 */
export function stubDeviceZone(timeZone: string): void {
  const { resolvedOptions } = Intl.DateTimeFormat.prototype
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockImplementation(function (
    this: Intl.DateTimeFormat,
  ) {
    return { ...resolvedOptions.call(this), timeZone }
  })
}
