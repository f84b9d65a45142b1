import { readFact, writeFact } from '@fendles/app/base/library/libraryFacts'
import { type FendleSort, fendleSorts } from '@fendles/app/parts/fendles/fendleSorts'
import { shelfKinds } from '@fendles/app/parts/things/shelfNouns'
import { type ShelfSort, shelfSorts } from '@fendles/app/parts/things/shelfSorts'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import {
  type BrowserFace,
  browserFaces,
  INITIAL_BROWSER_STATE,
  MAX_HISTORY_LENGTH,
  ROOT,
  type SavedBrowserState,
} from './browserState'
import { FIRST_LIBRARY_VIEW } from './library/libraryView'

const FACT = 'pref_fendle_browser'

const id = z
  .string()
  .min(1)
  .transform(idFrom<FendleId>)
  .nullable()
  .catch(null)

const sort = z.literal(Object.keys(fendleSorts) as FendleSort[])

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

/** Invalid parts get their default values, because another version of the app may have stored them. */
const savedState = z
  .object({
    face: z.literal(Object.keys(browserFaces) as BrowserFace[]).catch(INITIAL_BROWSER_STATE.face),
    library,
    snapshot,
    history: z.array(snapshot).max(MAX_HISTORY_LENGTH).catch([]),
    sort: sort.catch(INITIAL_BROWSER_STATE.sort),
  })
  .catch(INITIAL_BROWSER_STATE)

/** Equal states produce equal texts. */
export function serializeBrowserState(state: SavedBrowserState): string {
  return JSON.stringify(savedState.parse(state))
}

export function parseBrowserState(text: string): SavedBrowserState {
  return savedState.parse(parsedJson(text))
}

// These functions take the library that was open when the screen opened, because the person may have switched accounts
// since.

export async function readBrowserState(library: LibraryClient): Promise<SavedBrowserState> {
  return parseBrowserState((await readFact(FACT, library)) ?? '')
}

export async function writeBrowserState(library: LibraryClient, text: string): Promise<void> {
  await writeFact(FACT, text, library)
}
