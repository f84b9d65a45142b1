const CONSTRAINT = 19
/** A part of the file can't be read, or it isn't a database at all. */
const DAMAGED = [11, 26]
const FILE_TROUBLES = ['ENOSPC', 'EDQUOT', 'EROFS', 'EACCES', 'EIO']

/**
 * Whether the disk or the database caused an error, for example because the disk is full. False if
 * the database refused a value that breaks a constraint.
 */
export function isStorageTrouble(error: unknown): error is Error {
  if (!(error instanceof Error)) return false
  if ('code' in error && FILE_TROUBLES.includes(String(error.code))) return true
  return 'errcode' in error && typeOf(error) !== CONSTRAINT
}

export function isDamage(error: Error): boolean {
  return 'errcode' in error && DAMAGED.includes(typeOf(error))
}

/** The lowest byte of the code. The others contain details. */
const typeOf = (error: { errcode?: unknown }) => Number(error.errcode) & 0xff
