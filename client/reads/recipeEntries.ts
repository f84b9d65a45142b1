import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { parseThingAttributes, type ThingAttributes } from '@fendles/core/things/thingAttributes'
import { projectThingState } from '@fendles/core/things/thingStates'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { libraryIds, libraryJson } from './libraryEntries'

/** A saved recipe, or one that was found in a note and is no thing yet. */
export type RecipeRow = {
  noteId: NoteId
  thingId: ThingId | null
  namedThingId: string | null
  createdAt: string
  updatedAt: string
  name: string | null
  state: string | null
  stateAt: string | null
  attributes: string | null
  thingStatus: string | null
  thingVerdict: string | null
  saidAs: string | null
  thingMatch: string | null
  thingUpdatedAt: string | null
  media: string | null
  enrichment: string | null
  savingNoteIds: string | null
  noteOpenUrl: string | null
  noteSourceUrl: string | null
  noteUrl: string | null
  noteTitle: string | null
  noteContent: string | null
}

export type FoundRecipe = {
  status: string | null
  verdict: string | null
  saidAs: string
  matchTitle: string | null
  updatedAt: string
}

export type RecipeLibraryEntry = {
  key: string
  noteId: NoteId
  /** All notes that the recipe was saved from. */
  noteIds: NoteId[]
  thingId: ThingId | null
  namedThingId: string | null
  createdAt: string
  updatedAt: string
  name: string | null
  state: string | null
  stateAt: string | null
  attributes: ThingAttributes['recipe'] | null
  thing: FoundRecipe | null
  sourceUrl: string | null
  noteMedia: unknown[] | null
  notePreview: string | null
  noteTitle: string
  summary: null
  fendleRootIds: FendleId[]
}

export function recipeLibraryRows(
  rows: readonly RecipeRow[],
  rootIdsOfNotes: ReadonlyMap<string, readonly FendleId[]>,
): RecipeLibraryEntry[] {
  return rows.map((row) => {
    const { noteId, thingId, namedThingId, createdAt, updatedAt, name } = row
    const noteIds = [
      ...new Set([noteId, ...(thingId === null ? [] : libraryIds<NoteId>(row.savingNoteIds))]),
    ]
    const media = parsedJson(row.media)
    const { imageUrl } = libraryJson(row.enrichment)
    return {
      key: thingId ?? namedThingId ?? noteId,
      noteId,
      noteIds,
      thingId,
      namedThingId,
      createdAt,
      updatedAt,
      name,
      ...savedRecipe(row),
      thing: foundRecipe(row),
      sourceUrl:
        [row.noteOpenUrl, row.noteSourceUrl, row.noteUrl].find((url) => url?.trim()) ?? null,
      noteMedia: Array.isArray(media) ? media : null,
      notePreview: typeof imageUrl === 'string' ? imageUrl : null,
      noteTitle: displayTitleOf({
        title: row.noteTitle,
        content: row.noteContent,
        sourceUrl: row.noteUrl,
        enrichment: row.enrichment,
        // A recipe has words.
        recordedMs: null,
      }),
      summary: null,
      fendleRootIds: [...new Set(noteIds.flatMap((id) => rootIdsOfNotes.get(id) ?? []))],
    }
  })
}

function savedRecipe({ thingId, state, stateAt, attributes }: RecipeRow) {
  if (thingId === null) return { state: null, stateAt: null, attributes: null }
  return {
    ...projectThingState('recipe', state, stateAt),
    attributes: parseThingAttributes('recipe', libraryJson(attributes)),
  }
}

function foundRecipe(row: RecipeRow): FoundRecipe | null {
  if (row.namedThingId === null) return null
  const { title } = libraryJson(row.thingMatch)
  return {
    status: row.thingStatus,
    verdict: row.thingVerdict,
    saidAs: row.saidAs ?? '',
    matchTitle: typeof title === 'string' ? title : null,
    updatedAt: row.thingUpdatedAt ?? row.updatedAt,
  }
}
