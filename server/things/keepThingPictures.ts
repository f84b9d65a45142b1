import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import type { KeptPictures } from '../files/keptPictures'
import type { PageThing } from './thingOnPage'

/** Brings the pictures of a thing here and puts their new addresses among its details. */
export async function keepThingPictures(
  keptPictures: KeptPictures,
  note: { account: AccountId; noteId: NoteId },
  { pictures, ...thing }: PageThing,
  stopped: AbortSignal,
): Promise<Omit<PageThing, 'pictures'>> {
  const details = { ...thing.details }
  for (const [name, address] of Object.entries(pictures)) {
    const kept = address ? await keptPictures.keep({ ...note, address }, stopped) : null
    details[name] = kept?.url
    // The page of a website shows its picture large only where that is wide enough.
    if (thing.kind === 'website' && name === 'imageUrl') details.imageWidth = kept?.width
  }
  return { ...thing, details }
}
