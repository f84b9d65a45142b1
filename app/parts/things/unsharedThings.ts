import { libraryKinds } from '@fendles/core/things/libraryKinds'
import type { ThingShelfKind } from './shelfNouns'

/** Members of a shared fendle can see its notes and their files, but none of its other things, such as "recipes". */
export function unsharedThings(shelves: readonly { kind: ThingShelfKind }[]): string[] {
  return shelves.flatMap(({ kind }) =>
    kind === 'file' ? [] : libraryKinds[kind].wording.many.toLowerCase(),
  )
}
