import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  countLeftInOlderLibrary,
  migrateOlderLibrary,
  removeOlderLibrary,
  reportUnreadable,
} from '@fendles/client/library/older/migrateOlderLibrary'
import type { OlderLibrary } from '@fendles/client/library/older/olderLibrary'
import type { PersonId } from '@fendles/core/ids/recordId'
import type { LibraryRegistry } from '../libraryRegistry'
import { type LibraryTrouble, olderLibraryTrouble } from '../libraryTrouble'
import { ClearUnfinishedError } from '../removeLibrary'

type Ports = {
  olderLibrary: OlderLibrary | null
  copies: LibraryRegistry
  onError(source: string, error: unknown): void
}

/** How the phone handles a library from before the first release. */
export function createOlderSteps({ olderLibrary, copies, onError }: Ports) {
  /** The ids of people and of their libraries, because the older file may contain either. */
  function peopleFor(person: PersonId) {
    const everybody = [...copies.all()]
    const idsOf = (isWanted: (id: PersonId) => boolean) =>
      everybody.filter(([id]) => isWanted(id)).flat()
    return { own: idsOf((id) => id === person), others: idsOf((id) => id !== person) }
  }

  return {
    /** Returns what the person has to decide before their library is shown, or null. */
    async migrateInto(client: LibraryClient, person: PersonId): Promise<LibraryTrouble | null> {
      if (!olderLibrary) return null
      try {
        const unsent = await migrateOlderLibrary(client, olderLibrary, peopleFor(person))
        return unsent > 0 ? olderLibraryTrouble(unsent) : null
      } catch (error) {
        onError('carrying over the older library', error)
        await client.write(reportUnreadable)
        return null
      }
    },

    async count(client: LibraryClient, person: PersonId): Promise<number> {
      return olderLibrary ? countLeftInOlderLibrary(client, olderLibrary, peopleFor(person)) : 0
    },

    async remove(person: PersonId): Promise<void> {
      if (!olderLibrary) return
      try {
        await removeOlderLibrary(olderLibrary, peopleFor(person))
      } catch (cause) {
        throw new ClearUnfinishedError(true, cause)
      }
    },
  }
}
