/** Thrown if a write breaks a rule that keeps the library and the server in sync. */
export class WriteContractError extends Error {
  override name = 'WriteContractError'
}
