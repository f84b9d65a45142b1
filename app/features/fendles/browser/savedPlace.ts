import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { z } from 'zod'
import { readFact, writeFact } from '../../../base/library/libraryFacts'
import { type BrowserSort, browserSorts } from '../../../parts/fendles/browserSort'
import { FIRST_PLACE, HISTORY_LIMIT, ROOT, type SavedPlace } from './browserState'

const FACT = 'pref_fendle_browser'

const id = z.string().min(1).nullable().catch(null)

const sort = z.literal(Object.keys(browserSorts) as BrowserSort[])

const snapshot = z
  .object({
    parentId: id,
    selectedId: id,
    anchorId: id,
    anchorOffset: z.number().nonnegative().catch(0),
    query: z.string().catch(''),
  })
  .catch(ROOT)

/** Whatever another version of the app has stored, this reads a place from it. */
const savedPlace = z
  .object({
    snapshot,
    history: z.array(snapshot).max(HISTORY_LIMIT).catch([]),
    sort: sort.catch(FIRST_PLACE.sort),
  })
  .catch(FIRST_PLACE)

/** Equal places give equal texts. */
export function textOfPlace(place: SavedPlace): string {
  return JSON.stringify(savedPlace.parse(place))
}

export function placeOfText(text: string): SavedPlace {
  try {
    return savedPlace.parse(JSON.parse(text))
  } catch {
    return FIRST_PLACE
  }
}

// Both take the library that the screen opened with: another account's may be open by then.

export async function readPlace(library: LibraryClient): Promise<SavedPlace> {
  return placeOfText((await readFact(FACT, library)) ?? '')
}

export async function writePlace(library: LibraryClient, text: string): Promise<void> {
  await writeFact(FACT, text, library)
}
