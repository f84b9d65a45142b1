import { z } from 'zod'
import { idSchema, type NoteId, noteIdSchema, thingIdSchema } from '../ids/recordId'
import { CHAT_MAX_REFERENCED_ITEMS, CHAT_MESSAGE_MAX_LENGTH } from '../limits/limits'
import { recipeUnitsSettingSchema } from '../recipes/amounts/recipeUnitsSetting'
import { chatCitationSchema, chatWebSourceSchema } from './chatStream'
import { fileToReadSchema } from './ingestExtract'
import { librarianActSchema } from './librarian'
import { searchByMeaningRequestSchema } from './search'
import { timestampSchema } from './timestamp'

// Requests and responses for conversations with the Librarian. The streamed answer is in `chatStream.ts`.

const chatAttachmentSchema = z.union([
  fileToReadSchema.extend({ name: z.string() }),
  z.object({ kind: z.literal('text'), name: z.string(), text: z.string() }),
])

export type ChatAttachment = z.infer<typeof chatAttachmentSchema>

/** The servings and units currently shown on the recipe's page, so that the answer uses the same amounts. */
const chatRecipeViewSchema = z.object({
  cookingServings: z.number().positive().nullable(),
  units: recipeUnitsSettingSchema,
})

export type ChatRecipeView = z.infer<typeof chatRecipeViewSchema>

export const chatQuestionSchema = z.object({
  content: z.string().trim().min(1).max(CHAT_MESSAGE_MAX_LENGTH),
  /** Limits the question to notes that a search with these filters would find. */
  filters: searchByMeaningRequestSchema.omit({ q: true, limit: true, offset: true }).optional(),
  attachment: chatAttachmentSchema.optional(),
  referencedItemIds: z.array(noteIdSchema).max(CHAT_MAX_REFERENCED_ITEMS).optional(),
  /** Created by the device. It is also the id of the turn and of the message with the answer. */
  clientRequestId: idSchema,
  recipeView: chatRecipeViewSchema.optional(),
  /** The turn whose question is asked again. The server still has its attached file. */
  retryOf: idSchema.optional(),
  /**
   * The person sent this question again, with the same `clientRequestId`. Without this flag, a
   * question that was stopped or had failed would stay unanswered.
   */
  sentAgain: z.boolean().optional(),
})

export type ChatQuestion = z.input<typeof chatQuestionSchema>

export const newChatThreadRequestSchema = z.object({ recipeId: thingIdSchema.optional() })

const chatThreadSchema = z.object({
  id: idSchema,
  /** Null before the first question. */
  title: z.string().nullable(),
  updatedAt: timestampSchema,
  lastMessage: z.object({ content: z.string(), createdAt: timestampSchema }).optional(),
})

export type ChatThread = z.infer<typeof chatThreadSchema>

export const chatThreadResponseSchema = z.object({ thread: chatThreadSchema })
export const recipeThreadResponseSchema = z.object({ thread: chatThreadSchema.nullable() })
export const chatThreadsResponseSchema = z.object({ threads: z.array(chatThreadSchema) })

/** A change made by an answer. If it has an `undoToken`, it can be undone through `paths.librarian.undoAction`. */
const appliedChatActionSchema = z.object({
  action: librarianActSchema,
  undoToken: z.string().optional(),
  /** All changes of one answer belong to the same change set, so the app can undo them together. */
  changeSetId: idSchema.optional(),
})

export type AppliedChatAction = z.infer<typeof appliedChatActionSchema>

const proposedChangesSchema = z.object({
  changeSetId: idSchema,
  title: z.string(),
  actionCount: z.int().nonnegative(),
})

export type ProposedChanges = z.infer<typeof proposedChangesSchema>

const chatArtifactsSchema = z.object({
  /** The current state of the changes. Some may have been undone on another device. */
  actions: z.array(appliedChatActionSchema).optional(),
  changeSets: z.array(proposedChangesSchema).optional(),
  webSources: z.array(chatWebSourceSchema).optional(),
  referencedItemIds: z.array(noteIdSchema).optional(),
  /** The file attached to a question. Its content stays on the server. */
  attachment: z.object({ kind: z.enum(['image', 'pdf', 'text']), name: z.string() }).optional(),
})

export type ChatArtifacts = z.infer<typeof chatArtifactsSchema>

const chatMessageSchema = z.object({
  /** For an answer, the `clientRequestId` of its question. */
  id: idSchema,
  role: z.enum(['user', 'assistant']),
  content: z.string(),
  citations: z.array(chatCitationSchema),
  createdAt: timestampSchema,
  status: z.enum(['streaming', 'complete', 'error', 'cancelled']),
  errorMessage: z.string().nullable(),
  errorCode: z.string().nullable(),
  artifacts: chatArtifactsSchema,
})

export type ChatMessage = z.infer<typeof chatMessageSchema>

export const chatMessagesResponseSchema = z.object({ messages: z.array(chatMessageSchema) })

export function citationTag(noteId: NoteId): string {
  return `[item:${noteId}]`
}
