import { vi } from 'vitest'

/**
 * Makes `getDeviceTimezone` return this zone until `vi.restoreAllMocks`. `Date` keeps using the real one. Setting `TZ`
 * instead has no effect in worker threads, where some tests run.
 */
export function stubDeviceZone(timeZone: string): void {
  const { resolvedOptions } = Intl.DateTimeFormat.prototype
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockImplementation(function (
    this: Intl.DateTimeFormat,
  ) {
    return { ...resolvedOptions.call(this), timeZone }
  })
}
