import { parseFacts } from '../platform/deviceFactsFile'

/** A person's id is not the id of their library, which only the server knows. */
export type CopyHolder = {
  /** The account whose library was last open for the person on this phone. */
  forPerson(person: string): string | null
  /** Everybody with a library here, and the id of that. */
  all(): ReadonlyMap<string, string>
  record(person: string, userId: string): void
  forget(person: string): void
}

type Store = {
  get(name: 'library_copies'): string | null
  set(name: 'library_copies', value: string): void
}

/** Remembers whose libraries are on this phone, so that they open without a network. */
export function createCopyHolder(store: Store): CopyHolder {
  const read = () => parseFacts(store.get('library_copies') ?? '') ?? new Map<string, string>()
  const write = (copies: Map<string, string>) =>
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
