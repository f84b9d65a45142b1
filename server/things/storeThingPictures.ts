import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import type { PagePictures } from '../files/pagePictures'
import type { PageThing } from './thingOnPage'

export async function storeThingPictures(
  pagePictures: PagePictures,
  note: { account: AccountId; noteId: NoteId },
  { pictures, ...thing }: PageThing,
  stopped: AbortSignal,
): Promise<Omit<PageThing, 'pictures'>> {
  const details = { ...thing.details }
  for (const [name, address] of Object.entries(pictures)) {
    const kept = address ? await pagePictures.keep({ ...note, address }, stopped) : null
    details[name] = kept?.url
    // The app shows a website's picture large only if it is wide enough.
    if (thing.kind === 'website' && name === 'imageUrl') details.imageWidth = kept?.width
  }
  return { ...thing, details }
}
