import { type AccountId, idFrom, type PersonId } from '@fendles/core/ids/recordId'
import { parseFacts } from '../platform/device-storage/deviceFactsFile'

/** Stores which library belongs to which person, because offline the app can't ask the server. */
export type LibraryRegistry = {
  forPerson(person: PersonId): AccountId | null
  all(): ReadonlyMap<PersonId, AccountId>
  record(person: PersonId, userId: AccountId): void
  forget(person: PersonId): void
}

type Store = {
  get(name: 'library_copies'): string | null
  set(name: 'library_copies', value: string): void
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
  }
}
