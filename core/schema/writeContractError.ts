/** A write broke a rule that keeps the library and the server together. */
export class WriteContractError extends Error {
  override name = 'WriteContractError'
}
