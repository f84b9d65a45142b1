import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { fendleTreeRead } from '@fendles/client/reads/fendleReads'
import { readOnce } from '@fendles/client/reads/makeRead'
import { peopleExcept, viewersOfFendlesRead } from '@fendles/client/reads/sharing/people'
import { type DraftChoice, NOTHING_CHOSEN } from '@fendles/client/writes/notes/unfinishedNote'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { isBegun } from '../saving/isBegun'
import { openDraftFor } from '../saving/openDraftFor'
import { openReadableJournal } from '../saving/openReadableJournal'

type Beginning = {
  fendleId: FendleId | null
  /** What the note is about. */
  thingId: ThingId | null
  /** The person pressed something in the app, and didn't just follow a link. */
  isOpenedHere: boolean
}

/**
 * Begins an empty note on a fendle or about a thing, or goes on with the one that the person began
 * there. Who follows a link may not know where it leads: what they write then is for nobody else.
 */
export async function beginNote(client: LibraryClient, beginning: Beginning): Promise<void> {
  const { thingId } = beginning
  const fendleId = await chosenFendle(client, beginning)
  if (thingId) await beginWith(client, { thingIds: [thingId] })
  else if (fendleId) await beginWith(client, { fendleIds: [fendleId] })
}

/** The same for a note that begins with what was shared. */
export async function putShareOnFendle(client: LibraryClient, beginning: Beginning): Promise<void> {
  const fendleId = await chosenFendle(client, beginning)
  const { draft } = await openReadableJournal(client)
  if (fendleId && draft.getChoice().fendleIds.length === 0) draft.choose({ fendleIds: [fendleId] })
}

async function chosenFendle(
  client: LibraryClient,
  { fendleId, isOpenedHere }: Beginning,
): Promise<FendleId | null> {
  if (fendleId === null || isOpenedHere) return fendleId
  return (await isPrivate(client, fendleId)) ? fendleId : null
}

/** Of a fendle that isn't here, or not yet, nobody can say so. */
async function isPrivate({ db, userId }: LibraryClient, fendleId: FendleId): Promise<boolean> {
  const own = await readOnce(db, fendleTreeRead())
  const viewers = await readOnce(db, viewersOfFendlesRead([fendleId]))
  return own.some(({ id }) => id === fendleId) && peopleExcept(userId, viewers).length === 0
}

async function beginWith(client: LibraryClient, choice: Partial<DraftChoice>): Promise<void> {
  const { fendleIds = [], thingIds = [] } = choice
  const draft = await openDraftFor(client, (begun) => {
    const chosen = new Set<string>([...begun.getChoice().fendleIds, ...begun.getChoice().thingIds])
    return [...fendleIds, ...thingIds].every((id) => chosen.has(id))
  })
  if (!isBegun(draft)) draft.choose({ ...NOTHING_CHOSEN, ...choice })
}
