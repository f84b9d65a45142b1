const CONSTRAINT = 19

/** Whether the database itself failed, as on a full disk, and not the values it was given. */
export function isStorageTrouble(error: unknown): boolean {
  if (!(error instanceof Error) || !('errcode' in error)) return false
  // The lowest byte is the kind of error, the others say more about it.
  return (Number(error.errcode) & 0xff) !== CONSTRAINT
}
