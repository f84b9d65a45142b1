import { vi } from 'vitest'

/**
 * Lets a test be in another time zone until `vi.restoreAllMocks`. In threads, where some tests run, the
 * environment's `TZ` changes nothing.
 */
export function stubDeviceZone(timeZone: string): void {
  const { resolvedOptions } = Intl.DateTimeFormat.prototype
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockImplementation(function (
    this: Intl.DateTimeFormat,
  ) {
    return { ...resolvedOptions.call(this), timeZone }
  })
}
