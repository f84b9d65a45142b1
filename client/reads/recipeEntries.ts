import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import { parseObjectAttributes, type ThingAttributes } from '@fendles/core/things/thingAttributes'
import { projectObjectState } from '@fendles/core/things/thingStates'
import { libraryIds, libraryJson } from './libraryEntries'
import { parseJsonColumn } from './makeRead'

/** A saved recipe, or one that was found in a note and is no thing yet. */
export type RecipeRow = {
  itemId: string
  entityId: string | null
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
  itemSourceUrl: string | null
  itemTitle: string | null
  itemContent: string | null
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
  itemId: string
  /** All notes that the recipe was saved from. */
  itemIds: string[]
  entityId: string | null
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
  fendleRootIds: string[]
}

export function recipeLibraryRows(
  rows: readonly RecipeRow[],
  rootIdsOfNotes: ReadonlyMap<string, readonly string[]>,
): RecipeLibraryEntry[] {
  return rows.map((row) => {
    const { itemId, entityId, namedThingId, createdAt, updatedAt, name } = row
    const itemIds = [
      ...new Set([itemId, ...(entityId === null ? [] : libraryIds(row.savingNoteIds))]),
    ]
    const media = parseJsonColumn(row.media)
    const { imageUrl } = libraryJson(row.enrichment)
    return {
      key: entityId ?? namedThingId ?? itemId,
      itemId,
      itemIds,
      entityId,
      namedThingId,
      createdAt,
      updatedAt,
      name,
      ...savedRecipe(row),
      thing: foundRecipe(row),
      sourceUrl:
        [row.noteOpenUrl, row.noteSourceUrl, row.itemSourceUrl].find((url) => url?.trim()) ?? null,
      noteMedia: Array.isArray(media) ? media : null,
      notePreview: typeof imageUrl === 'string' ? imageUrl : null,
      noteTitle: displayTitleOf({
        title: row.itemTitle,
        content: row.itemContent,
        sourceUrl: row.itemSourceUrl,
        enrichment: enrichmentOf(row.enrichment),
      }),
      summary: null,
      fendleRootIds: [...new Set(itemIds.flatMap((id) => rootIdsOfNotes.get(id) ?? []))],
    }
  })
}

function savedRecipe({ entityId, state, stateAt, attributes }: RecipeRow) {
  if (entityId === null) return { state: null, stateAt: null, attributes: null }
  return {
    ...projectObjectState('recipe', state, stateAt),
    attributes: parseObjectAttributes('recipe', libraryJson(attributes)),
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
