import { sha256Hex } from '@fendles/core/ids/digests'
import { type AccountId, idFrom, type PersonId } from '@fendles/core/ids/recordId'
import { parseFacts } from '../platform/device-storage/phoneFactsFile'

/** Stores which library belongs to which person, because offline the app can't ask the server. */
export type LibraryRegistry = {
  forPerson(person: PersonId): AccountId | null
  all(): ReadonlyMap<PersonId, AccountId>
  record(person: PersonId, userId: AccountId): void
  forget(person: PersonId): void
  /**
   * Remembers the email address of an account, and returns earlier accounts with the same address. The server no longer
   * has those, for example because an older backup was restored.
   */
  findEarlier(userId: AccountId, emailAddress: string | null): AccountId[]
}

type Name = 'library_copies' | 'library_addresses'

type Store = {
  get(name: Name): string | null
  set(name: Name, value: string): void
}

export function createLibraryRegistry(store: Store): LibraryRegistry {
  const read = () => {
    const stored = parseFacts(store.get('library_copies') ?? '') ?? []
    return new Map(
      [...stored].map(([person, userId]) => [idFrom<PersonId>(person), idFrom<AccountId>(userId)]),
    )
  }
  const write = (copies: ReadonlyMap<PersonId, AccountId>) =>
    store.set('library_copies', JSON.stringify(Object.fromEntries(copies)))
  /** Hashed, because entries stay when a library is removed. */
  const readAddresses = () => parseFacts(store.get('library_addresses') ?? '') ?? new Map()
  return {
    forPerson: (person) => read().get(person) ?? null,
    all: read,

    record(person, userId) {
      write(read().set(person, userId))
    },

    forget(person) {
      const copies = read()
      copies.delete(person)
      write(copies)
    },

    findEarlier(userId, emailAddress) {
      if (!emailAddress) return []
      const address = sha256Hex(`fendles-address:${emailAddress.trim().toLowerCase()}`)
      const addresses = readAddresses()
      if (addresses.get(userId) !== address) {
        const all = Object.fromEntries([...addresses, [userId, address]])
        store.set('library_addresses', JSON.stringify(all))
      }
      return [...addresses]
        .filter(([other, its]) => other !== userId && its === address)
        .map(([other]) => idFrom<AccountId>(other))
    },
  }
}
