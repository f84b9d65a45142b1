import { receipt } from '@fendles/core/wording/receipt'

/** `added` and `removed` are names of fendles. */
export function fendleChangeWording(added: readonly string[], removed: readonly string[]): string {
  const [to] = added
  const [from] = removed
  if (added.length > 1 || removed.length > 1) return receipt({ did: 'Fendles updated' })
  if (to !== undefined) return receipt({ did: from === undefined ? 'Added' : 'Moved', to })
  return receipt({ did: from === undefined ? 'Fendles updated' : `Removed from ${from}` })
}
