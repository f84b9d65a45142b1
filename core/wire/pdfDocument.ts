import { z } from 'zod'
import { idSchema, thingIdSchema } from '../ids/recordId'

const pdfDocumentKindSchema = z.enum([
  'single_recipe',
  'recipe_collection',
  'cookbook',
  'receipt_invoice',
  'article_paper',
  'book',
  'manual_guide',
  'travel_itinerary',
  'event_ticket',
  'notes_document',
  'menu_catalog',
  'other',
])

/** "catalog_only": the PDF has so many recipes that the person chooses which ones to save. */
const pdfRecipeModeSchema = z.enum(['none', 'auto_extract', 'catalog_only'])

const text = z.string().nullable().catch(null)
const page = z.int().positive().nullable().catch(null)
const count = z.int().nonnegative().catch(0)

const pdfCatalogRecipeSchema = z.object({
  key: z.string().min(1),
  title: z.string().min(1),
  chapter: text,
  startPage: page,
  endPage: page,
  summary: text,
})

export type PdfCatalogRecipe = z.infer<typeof pdfCatalogRecipeSchema>

/** Accepts any object, because older results lack newer fields. */
export const pdfDocumentAnalysisSchema = z.object({
  version: z.literal(1).catch(1),
  pageCount: count,
  documentKind: pdfDocumentKindSchema.catch('other'),
  title: text,
  summary: z.string().catch(''),
  fendlesActions: z.array(z.string()).catch([]),
  recipeMode: pdfRecipeModeSchema.catch('none'),
  recipes: z.array(pdfCatalogRecipeSchema).catch([]),
  highlights: text,
  scannedPages: count,
  model: text,
  analyzedAt: text,
})

export type PdfDocumentAnalysis = z.infer<typeof pdfDocumentAnalysisSchema>

export const extractPdfRecipesRequestSchema = z.object({
  recipeKeys: z.array(z.string().min(1)).min(1).max(25),
  idempotencyKey: idSchema.optional(),
})

const extractedPdfRecipeOutcomeSchema = z.object({
  key: z.string(),
  title: z.string(),
  status: z.enum(['added', 'already_added', 'not_found', 'failed']),
  recipeId: thingIdSchema.nullable().default(null),
  reason: z.string().nullable().default(null),
})

export type ExtractedPdfRecipe = z.infer<typeof extractedPdfRecipeOutcomeSchema>

export const extractPdfRecipesResponseSchema = z.object({
  results: z.array(extractedPdfRecipeOutcomeSchema),
})
