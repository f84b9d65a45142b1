import { z } from 'zod'
import { CHAT_MAX_REFERENCED_ITEMS, CHAT_MESSAGE_MAX_LENGTH } from '../ids/limits'
import { idSchema, type NoteId, noteIdSchema, thingIdSchema } from '../ids/recordId'
import { recipeUnitsSettingSchema } from '../recipes/amounts/recipeUnitsSetting'
import { chatCitationSchema, chatWebSourceSchema } from './chatStream'
import { fileToReadSchema } from './ingestExtract'
import { librarianActSchema } from './librarian'
import { searchByMeaningRequestSchema } from './search'
import { timestampSchema } from './timestamp'

// Conversations with the Librarian, as devices ask for them. `chatStream.ts` has the answer as it comes.

/** What goes along with one question. */
const chatAttachmentSchema = z.union([
  fileToReadSchema.extend({ name: z.string() }),
  z.object({ kind: z.literal('text'), name: z.string(), text: z.string() }),
])

export type ChatAttachment = z.infer<typeof chatAttachmentSchema>

/** How the page of a recipe shows it, so that the answer speaks of the amounts that people see. */
const chatRecipeViewSchema = z.object({
  cookingServings: z.number().positive().nullable(),
  units: recipeUnitsSettingSchema,
})

export type ChatRecipeView = z.infer<typeof chatRecipeViewSchema>

export const chatQuestionSchema = z.object({
  content: z.string().trim().min(1).max(CHAT_MESSAGE_MAX_LENGTH),
  /** Only notes that a search with these would find. */
  filters: searchByMeaningRequestSchema.omit({ q: true, limit: true, offset: true }).optional(),
  attachment: chatAttachmentSchema.optional(),
  /** The notes that the question points at. */
  referencedItemIds: z.array(noteIdSchema).max(CHAT_MAX_REFERENCED_ITEMS).optional(),
  /** Made by the device. The turn has this id too, and so has the message with the answer. */
  clientRequestId: idSchema,
  recipeView: chatRecipeViewSchema.optional(),
  /** The turn that is asked again. The server still has the file that came with it. */
  retryOf: idSchema.optional(),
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

/** A change that an answer made. With an `undoToken`, `paths.librarian.undoAction` takes it back. */
const appliedChatActionSchema = z.object({
  action: librarianActSchema,
  undoToken: z.string().optional(),
  /** Those of one answer are in one set, and are taken back together by it. */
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
  /** As they are now: an action may have been undone on another device. */
  actions: z.array(appliedChatActionSchema).optional(),
  changeSets: z.array(proposedChangesSchema).optional(),
  webSources: z.array(chatWebSourceSchema).optional(),
  referencedItemIds: z.array(noteIdSchema).optional(),
  /** What came with a question, which the server keeps. */
  attachment: z.object({ kind: z.enum(['image', 'pdf', 'text']), name: z.string() }).optional(),
})

export type ChatArtifacts = z.infer<typeof chatArtifactsSchema>

const chatMessageSchema = z.object({
  /** Of an answer: the `clientRequestId` of its question. */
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

/** Names a note within the text of an answer. */
export function citationTag(noteId: NoteId): string {
  return `[item:${noteId}]`
}
