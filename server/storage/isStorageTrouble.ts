const CONSTRAINT = 19
const FILE_TROUBLES = ['ENOSPC', 'EDQUOT', 'EROFS', 'EACCES', 'EIO']

/** Whether the disk or the database itself failed, as on a full disk, and not the values given. */
export function isStorageTrouble(error: unknown): error is Error {
  if (!(error instanceof Error)) return false
  if ('code' in error && FILE_TROUBLES.includes(String(error.code))) return true
  // The lowest byte is the kind of error, the others say more about it.
  return 'errcode' in error && (Number(error.errcode) & 0xff) !== CONSTRAINT
}
