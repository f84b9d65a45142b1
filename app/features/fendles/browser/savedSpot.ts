import { readFact, writeFact } from '@fendles/app/base/library/libraryFacts'
import { type BrowserSort, browserSorts } from '@fendles/app/parts/fendles/browserSort'
import { shelfKinds } from '@fendles/app/parts/things/shelfNouns'
import { type ShelfSort, shelfSorts } from '@fendles/app/parts/things/shelfSorts'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { z } from 'zod'
import {
  type BrowserFace,
  browserFaces,
  FIRST_SPOT,
  MAX_HISTORY_LENGTH,
  ROOT,
  type SavedSpot,
} from './browserState'
import { FIRST_LIBRARY_VIEW } from './library/libraryView'

const FACT = 'pref_fendle_browser'

const id = z
  .string()
  .min(1)
  .transform(idFrom<FendleId>)
  .nullable()
  .catch(null)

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

const library = z
  .object({
    selectedId: z.literal(shelfKinds).nullable().catch(null),
    query: z.string().catch(''),
    sort: z.literal(Object.keys(shelfSorts) as ShelfSort[]).catch(FIRST_LIBRARY_VIEW.sort),
  })
  .catch(FIRST_LIBRARY_VIEW)

/** Replaces every part that can't be read with its default, because another version of the app may have stored it. */
const savedSpot = z
  .object({
    face: z.literal(Object.keys(browserFaces) as BrowserFace[]).catch(FIRST_SPOT.face),
    library,
    snapshot,
    history: z.array(snapshot).max(MAX_HISTORY_LENGTH).catch([]),
    sort: sort.catch(FIRST_SPOT.sort),
  })
  .catch(FIRST_SPOT)

/** Equal states produce equal texts. */
export function textOfSpot(spot: SavedSpot): string {
  return JSON.stringify(savedSpot.parse(spot))
}

export function spotOfText(text: string): SavedSpot {
  try {
    return savedSpot.parse(JSON.parse(text))
  } catch {
    return FIRST_SPOT
  }
}

// `readSpot` and `writeSpot` take the library that was open when the screen opened, because the person may have
// switched accounts since.

export async function readSpot(library: LibraryClient): Promise<SavedSpot> {
  return spotOfText((await readFact(FACT, library)) ?? '')
}

export async function writeSpot(library: LibraryClient, text: string): Promise<void> {
  await writeFact(FACT, text, library)
}
