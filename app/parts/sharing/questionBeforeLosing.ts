import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { lostNotesRead } from '@fendles/client/reads/sharing/notesOnFendle'
import { peopleExcept, viewersOfFendlesRead } from '@fendles/client/reads/sharing/people'
import type { FendleId } from '@fendles/core/ids/recordId'
import { loseFendleQuestion } from '@fendles/core/sharing/fendleSharing'
import { dedupePeople, viewersThroughParent } from '@fendles/core/sharing/people'
import { at } from '@fendles/core/values/at'
import type { Decision } from '@fendles/core/wording/decision'

type NamedFendle = { id: FendleId; name: string }

export type LosingChange = {
  verb: 'Delete' | 'Merge' | 'Move'
  fendle: NamedFendle
  /** The fendle it is merged or moved into. */
  into?: NamedFendle
}

/** The question before a change after which other people no longer see a fendle. Null if nobody loses it. */
export async function questionBeforeLosing(
  { db, userId }: Pick<LibraryClient, 'db' | 'userId'>,
  { verb, fendle, into }: LosingChange,
): Promise<Decision | null> {
  const { id: fendleId, name } = fendle
  const viewers = await readOnce(db, viewersOfFendlesRead([fendleId]))
  // A moved fendle keeps its own shares. Those of a merged or deleted one end.
  const staying = verb === 'Move' ? viewers.filter(({ byId }) => byId === null) : []
  if (into) staying.push(...(await readOnce(db, viewersOfFendlesRead([into.id]))))
  const stayingIds = new Set(staying.map((person) => person.userId))
  const people = peopleExcept(userId, dedupePeople(viewers)).filter(
    (person) => !stayingIds.has(person.userId),
  )
  if (people.length === 0) return null
  // Fendles nested in a deleted one move to its parent. If all viewers can see the parent too,
  // they lose only the notes directly on the deleted fendle.
  const onlyHere = verb === 'Delete' && viewersThroughParent(viewers).length === people.length
  const ids = people.map((person) => person.userId)
  const lost = at(await readOnce(db, lostNotesRead({ fendleId, onlyHere }, ids)), 0)
  return loseFendleQuestion({
    verb,
    fendle: name,
    into: into?.name,
    names: people.map((person) => person.name),
    ...lost,
  })
}
