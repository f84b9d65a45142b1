import type { AccountId, FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import type { AiPrefs } from '@fendles/core/wire/aiPrefs'
import {
  type AiTransformRequest,
  type AiTransformTextRequest,
  aiTransformResponseSchema,
  tidySpeechResponseSchema,
} from '@fendles/core/wire/aiTransform'
import {
  listNoteAttachmentsResponseSchema,
  noteAttachmentSchema,
} from '@fendles/core/wire/attachments'
import {
  createDeviceTokenResponseSchema,
  listDeviceTokensResponseSchema,
} from '@fendles/core/wire/deviceTokens'
import { type FillFendleRequest, fillFendleResponseSchema } from '@fendles/core/wire/fillFendle'
import {
  heldSourceOpenOutcomeSchema,
  heldSourceReadResponseSchema,
  type ReadHeldSourceRequest,
} from '@fendles/core/wire/heldSources'
import { askKeepOfferResponseSchema } from '@fendles/core/wire/keepOffers'
import { liveTranscriptionSchema } from '@fendles/core/wire/liveTranscription'
import { type LookUpAgainRequest, lookUpAgainAnswerSchema } from '@fendles/core/wire/lookUpAgain'
import {
  type DuplicateNoteRequest,
  duplicateNoteResponseSchema,
  restoreNotesResponseSchema,
} from '@fendles/core/wire/noteActions'
import { noteOpenedAnswerSchema } from '@fendles/core/wire/noteOpened'
import { sourceWordsSchema } from '@fendles/core/wire/noteSource'
import type { NotificationTarget } from '@fendles/core/wire/notificationTargets'
import { paths } from '@fendles/core/wire/paths'
import { extractPdfRecipesResponseSchema } from '@fendles/core/wire/pdfDocument'
import {
  type LibrarianAutonomy,
  personSchema,
  type UpdatePersonRequest,
} from '@fendles/core/wire/person'
import { type PlaceSearchQuery, placeSearchResponseSchema } from '@fendles/core/wire/placeSearch'
import { recentlyDeletedResponseSchema } from '@fendles/core/wire/recentlyDeleted'
import { refileResponseSchema } from '@fendles/core/wire/refile'
import type { RestoreFendleBody } from '@fendles/core/wire/restoreFendle'
import {
  type RestoreChoices,
  restoreChoicesResponseSchema,
  restoreReviewResponseSchema,
} from '@fendles/core/wire/restoreReview'
import type { SaveTimingReport } from '@fendles/core/wire/saveTiming'
import {
  type SearchByMeaningRequest,
  searchByMeaningResponseSchema,
} from '@fendles/core/wire/search'
import { testBuildsResponseSchema } from '@fendles/core/wire/testBuilds'
import { z } from 'zod'
import { request } from './request'
import { withQuery } from './withQuery'

type OfNote = { noteId: NoteId; id: string }

/** As long as the server lets a model write. */
const WRITING_LIMIT_MS = 70_000

/** What the screens ask of the server, by name. */
export const api = {
  /** What can be tried in an app that takes updates for `runtimeVersion`. */
  testBuilds: (runtimeVersion: string, platform: 'ios' | 'android') =>
    request(withQuery(paths.me.testBuilds, { runtimeVersion, platform }), testBuildsResponseSchema),

  /** Finds notes by what they mean, without the first `offset` ones. */
  searchSemantic: (
    { text, ...filter }: SearchQuestion,
    { offset, signal }: { offset: number; signal?: AbortSignal },
  ) =>
    request(paths.search.byMeaning, searchByMeaningResponseSchema, {
      method: 'POST',
      body: JSON.stringify({
        q: text,
        offset,
        has_task: filter.hasTask && '1',
        category_id: filter.fendleId,
        only_here: filter.onlyHere ? '1' : undefined,
        kinds: filter.kinds && [...filter.kinds],
        saved_after: filter.savedAfter,
        saved_before: filter.savedBefore,
        content: filter.content,
        include_archived: filter.includeArchived ? '1' : undefined,
      } satisfies SearchByMeaningRequest),
      signal,
    }),

  /** Finds places by name, also such as the library doesn't know yet. */
  searchPlaces: (query: PlaceSearchQuery, signal?: AbortSignal) =>
    request(withQuery(paths.search.places, query), placeSearchResponseSchema, { signal }),

  /** Opens a match in a page or file that only the server has read. */
  openHeldSource: (noteId: NoteId, sourceLocator: unknown, signal?: AbortSignal) =>
    request(paths.note.openHeldSource(noteId), heldSourceOpenOutcomeSchema, {
      method: 'POST',
      body: JSON.stringify({ sourceLocator }),
      signal,
    }),

  /** More of the words around such a match. It is refused with 409 once they have changed. */
  readHeldSource: (noteId: NoteId, wanted: ReadHeldSourceRequest, signal?: AbortSignal) =>
    request(paths.note.readHeldSource(noteId), heldSourceReadResponseSchema, {
      method: 'POST',
      body: JSON.stringify(wanted),
      signal,
    }),

  getMe: () => request(paths.me.person, personSchema),

  /** One switch turns all reminders of tasks, unless the others are named too. */
  updatePerson: (change: UpdatePersonRequest) =>
    request(paths.me.person, personSchema, {
      method: 'PATCH',
      body: JSON.stringify({
        remindPlannedDay: change.remindTasks,
        remindDeadline: change.remindTasks,
        ...change,
      }),
    }),

  updateLibrarianAutonomy: (verbs: Partial<LibrarianAutonomy>) =>
    request(paths.me.autonomy, personSchema, { method: 'PATCH', body: JSON.stringify(verbs) }),

  registerNotificationTarget: (target: NotificationTarget) =>
    request(paths.me.notificationTargets, z.unknown(), {
      method: 'PUT',
      body: JSON.stringify(target),
    }),

  makeDeviceToken: () =>
    request(paths.me.deviceTokens, createDeviceTokenResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ platform: 'ios', label: 'Fendles app' }),
    }),

  deviceTokens: () => request(paths.me.deviceTokens, listDeviceTokensResponseSchema),

  /** The person waits for it while they sign out. */
  revokeDeviceToken: (id: string) =>
    request(paths.me.deviceToken(id), z.object({}), { method: 'DELETE', timeoutMs: 5000 }),

  reportSaveTiming: (report: SaveTimingReport) =>
    request(paths.note.saveTimings, z.object({}), { method: 'POST', body: JSON.stringify(report) }),

  deleteAccount: () => request(paths.me.person, z.object({}), { method: 'DELETE' }),

  restoreFendle: (id: FendleId, body: RestoreFendleBody, told: readonly AccountId[]) =>
    request(paths.fendle.restore(id), z.object({}), {
      method: 'POST',
      body: JSON.stringify({ ...body, told }),
    }),

  /** Has a description written, which comes with the library. */
  describeFendle: (id: FendleId) =>
    request(paths.fendle.describe(id), z.unknown(), { method: 'POST', timeoutMs: 40_000 }),

  /** Has the notes found that belong on a fendle. They wait in a change set. */
  fillFendle: (id: FendleId, body: FillFendleRequest) =>
    request(paths.fendle.fill(id), fillFendleResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      timeoutMs: 40_000,
    }),

  updateAiPrefs: (prefs: Partial<AiPrefs>) =>
    request(paths.me.aiPrefs, personSchema, { method: 'PATCH', body: JSON.stringify(prefs) }),

  /** Has a note's source read again, which the note's row then tells of. */
  retrySource: (noteId: NoteId) =>
    request(paths.note.retrySource(noteId), z.unknown(), { method: 'POST' }),

  /** The words of the page that a note links to. */
  getSourceWords: (noteId: NoteId) => request(paths.note.sourceWords(noteId), sourceWordsSchema),

  /** Lets the server see whether that page is still there, if it hasn't looked for long. */
  pageOpened: (noteId: NoteId) =>
    request(paths.note.opened(noteId), noteOpenedAnswerSchema, { method: 'POST' }),

  /** Has the server look for the notes that belong with one. "queued": it still reads the others. */
  refreshRelated: (noteId: NoteId) =>
    request(paths.note.refreshRelated(noteId), z.object({ status: z.enum(['done', 'queued']) }), {
      method: 'POST',
    }),

  /** Has the server look up a film or a price again. What it finds comes with the next sync. */
  lookUpAgain: (thingId: ThingId, body: LookUpAgainRequest) =>
    request(paths.thing.lookUpAgain(thingId), lookUpAgainAnswerSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      // The source's own site has to answer too.
      timeoutMs: 40_000,
    }),

  /** Asks for a part of what a note was made from, in the person's words. */
  askKeepOffer: (noteId: NoteId, description: string) =>
    request(paths.note.askKeepOffer(noteId), askKeepOfferResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ description }),
    }),

  /** Runs a writing tool, which answers what it would change. */
  transformNote: (noteId: NoteId, body: AiTransformRequest) =>
    request(paths.note.transform(noteId), aiTransformResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      timeoutMs: WRITING_LIMIT_MS,
    }),

  /** Runs a writing tool on words that are in no note yet. */
  transformText: (body: AiTransformTextRequest) =>
    request(paths.note.transformText, aiTransformResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      timeoutMs: WRITING_LIMIT_MS,
    }),

  /** Where to send speech for its words, which come while somebody speaks. */
  askLiveTranscription: () =>
    request(paths.files.liveTranscription, liveTranscriptionSchema, { method: 'POST' }),

  /** Where the sound of a recording lies, for an hour. */
  getRecordingSound: (id: string) =>
    request(
      paths.files.recordingAudio(id),
      z.object({ url: z.url(), byteSize: z.int().optional() }),
    ),

  /** Has the words of a recording written down again. */
  transcribeRecording: (id: string) =>
    request(paths.files.transcribeRecording(id), z.object({ started: z.boolean() }), {
      method: 'POST',
    }),

  /** Gives spoken words as one would write them. */
  tidySpeech: (text: string) =>
    request(paths.note.tidySpeech, tidySpeechResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ text }),
      // The longest talk takes a model some minutes.
      timeoutMs: 40_000 + 6 * text.length,
    }),

  /** Has loose notes filed. The server answers when it is done, or after twenty seconds. */
  refileNotes: (itemIds: readonly NoteId[]) =>
    request(paths.librarian.refile, refileResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ itemIds }),
      timeoutMs: 40_000,
    }),

  /** With the words read in them, and addresses that work for an hour. */
  getNoteFiles: (noteId: NoteId) =>
    request(paths.files.ofNote(noteId), listNoteAttachmentsResponseSchema),

  /** Puts right what was read in a file. */
  saveFileWords: ({ noteId, id, extractedText }: OfNote & { extractedText: string }) =>
    request(paths.files.one(noteId, id), noteAttachmentSchema, {
      method: 'PATCH',
      body: JSON.stringify({ extractedText }),
    }),

  readFileAgain: ({ noteId, id }: OfNote) =>
    request(paths.files.readAgain(noteId, id), noteAttachmentSchema, { method: 'POST' }),

  /** Takes recipes that were found in a PDF into the library. */
  addPdfRecipes: ({ noteId, id, recipeKeys }: OfNote & { recipeKeys: string[] }) =>
    request(paths.files.addRecipes(noteId, id), extractPdfRecipesResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ recipeKeys }),
    }),

  duplicateNote: (id: NoteId, body: DuplicateNoteRequest) =>
    request(paths.note.duplicate(id), duplicateNoteResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      // Its files are copied too.
      timeoutMs: 60_000,
    }),

  /** One page; `notesBefore` is the cursor of the page before it. */
  getRecentlyDeleted: (notesBefore?: string) =>
    request(withQuery(paths.note.recentlyDeleted, { notesBefore }), recentlyDeletedResponseSchema),

  restoreNotes: (ids: readonly string[], told: readonly AccountId[]) =>
    request(paths.note.restore, restoreNotesResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ ids, told }),
    }),

  getRestoreReview: (noteId: NoteId) =>
    request(paths.note.restoreReview(noteId), restoreReviewResponseSchema),

  saveRestoreChoices: (noteId: NoteId, choices: RestoreChoices) =>
    request(paths.note.restoreReview(noteId), restoreChoicesResponseSchema, {
      method: 'POST',
      body: JSON.stringify(choices),
    }),
}
