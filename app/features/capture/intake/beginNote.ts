import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { isPrivateFendle } from '@fendles/client/reads/sharing/isPrivateFendle'
import { type DraftChoice, NOTHING_CHOSEN } from '@fendles/client/writes/notes/unfinishedNote'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { isBegun } from '../saving/isBegun'
import { openDraftFor } from '../saving/openDraftFor'
import { openReadableDraft } from '../saving/openReadableDraft'

type Beginning = {
  fendleId: FendleId | null
  thingId: ThingId | null
  /** The person pressed a button in the app and didn't just follow a link. */
  isOpenedHere: boolean
}

/**
 * Starts an empty note on a fendle or about a thing, or continues one that was started there. A link can't choose a
 * shared fendle, because the person may not know where the link leads and would share the note by accident.
 */
export async function beginNote(client: LibraryClient, beginning: Beginning): Promise<void> {
  const { thingId } = beginning
  const fendleId = await chosenFendle(client, beginning)
  if (thingId) await startDraftWith(client, { thingIds: [thingId] })
  else if (fendleId) await startDraftWith(client, { fendleIds: [fendleId] })
}

/** Puts a note made from another app's content on the chosen fendle. */
export async function putShareOnFendle(client: LibraryClient, beginning: Beginning): Promise<void> {
  const fendleId = await chosenFendle(client, beginning)
  const { draft } = await openReadableDraft(client)
  if (fendleId && draft.getChoice().fendleIds.length === 0) draft.choose({ fendleIds: [fendleId] })
}

async function chosenFendle(
  client: LibraryClient,
  { fendleId, isOpenedHere }: Beginning,
): Promise<FendleId | null> {
  if (fendleId === null || isOpenedHere) return fendleId
  return (await isPrivateFendle(client, fendleId)) ? fendleId : null
}

async function startDraftWith(client: LibraryClient, choice: Partial<DraftChoice>): Promise<void> {
  const { fendleIds = [], thingIds = [] } = choice
  const draft = await openDraftFor(client, (begun) => {
    const chosen = new Set<string>([...begun.getChoice().fendleIds, ...begun.getChoice().thingIds])
    return [...fendleIds, ...thingIds].every((id) => chosen.has(id))
  })
  if (!isBegun(draft)) draft.choose({ ...NOTHING_CHOSEN, ...choice })
}
