/**
 * Matches the text, because the errors of phones and SQLite have nothing else in common. iPhones have two messages:
 * "there isn’t enough space" and "the volume is out of space".
 */
const DEVICE_FULL =
  /disk is full|SQLITE_FULL|no space left|enough space|out of space|QuotaExceeded/i

/** Whether something couldn't be stored because the device has no space left. */
export function isDeviceFull(error: unknown): boolean {
  // For an error, `String` returns its name and message. Browsers only put the reason in the name.
  return DEVICE_FULL.test(String(error))
}
