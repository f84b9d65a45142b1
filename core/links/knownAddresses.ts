import { addressesInText } from './addressesInText'
import { addressKey } from './webAddress'

/** Returns the known spelling of an address, or null if the address is new. */
export type FindKnownAddress = (address: string) => string | null

/**
 * Prevents data leaks: a malicious page or note could make a model write a link that contains the
 * person's data. Only addresses found in `texts` are known. They open as written in `texts`,
 * because the model could have added data to the address, for example as "?utm_source=…".
 */
export function knownAddresses(texts: Iterable<string>): FindKnownAddress {
  const known = new Map<string | null, string>()
  for (const text of texts) {
    for (const address of addressesInText(text)) known.set(addressKey(address), address)
  }
  known.delete(null)
  return (address) => known.get(addressKey(address)) ?? null
}
