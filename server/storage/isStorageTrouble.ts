const CONSTRAINT = 19
const FILE_TROUBLES = ['ENOSPC', 'EDQUOT', 'EROFS', 'EACCES', 'EIO']

/**
 * Whether the disk or the database caused an error, for example because the disk is full. False if
 * the database refused a value that breaks a constraint.
 */
export function isStorageTrouble(error: unknown): error is Error {
  if (!(error instanceof Error)) return false
  if ('code' in error && FILE_TROUBLES.includes(String(error.code))) return true
  // The lowest byte is the type of error. The others contain details.
  return 'errcode' in error && (Number(error.errcode) & 0xff) !== CONSTRAINT
}
