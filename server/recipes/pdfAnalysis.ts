import type { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import type { PdfDocumentAnalysis } from '@fendles/core/wire/pdfDocument'
import { pageAt } from '../files/reading/pageAt'
import type { StoredFile } from '../files/storedFiles'
import type { AccountRows } from '../storage/accountRows'
import { file_words } from '../storage/serverTables'
import { recipeSourceOfFile, recipesInSource } from './recipesOfNote'
import { MAX_UNASKED_RECIPES } from './saveRecipes'

type Note = Pick<StoredRow<typeof notes>, 'id' | 'title'>

/**
 * The recipes in a PDF, which the viewer shows next to the document. Null for other files, and for PDFs without
 * recipes.
 */
export async function pdfAnalysis(
  rows: AccountRows,
  { note, file }: { note: Note; file: Pick<StoredFile, 'id' | 'mime'> },
  stopped: AbortSignal,
): Promise<PdfDocumentAnalysis | null> {
  if (file.mime !== 'application/pdf') return null
  const source = await recipeSourceOfFile(rows, { note, file }, stopped)
  const recipes = recipesInSource(rows, note, source)
  if (recipes.length === 0) return null
  const pages: number[] = JSON.parse(rows.find(file_words, file.id)?.pages ?? '[]')
  const isBook = recipes.length > MAX_UNASKED_RECIPES
  const many = isBook ? 'cookbook' : 'recipe_collection'
  // The server only looks for recipes, so the document's other details stay empty.
  return {
    version: 1,
    pageCount: pages.length,
    documentKind: recipes.length === 1 ? 'single_recipe' : many,
    title: null,
    summary: '',
    fendlesActions: [],
    recipeMode: isBook ? 'catalog_only' : 'auto_extract',
    recipes: recipes.map(({ key, name }, index) => ({
      key,
      title: name,
      chapter: null,
      startPage: pageAt(pages, source.found[index]?.from.at ?? -1),
      endPage: pageAt(pages, source.found[index]?.to.at ?? -1),
      summary: null,
    })),
    highlights: null,
    scannedPages: 0,
    model: null,
    analyzedAt: null,
  }
}
