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
import { sourceTextSchema } from '@fendles/core/wire/noteSource'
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
import {
  type RestoreFendleBody,
  restoreFendleResponseSchema,
} from '@fendles/core/wire/restoreFendle'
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
import { LONG_TIMEOUT_MS, request, WRITING_TIMEOUT_MS } from './request'
import { withQuery } from './withQuery'

type FileOfNote = { noteId: NoteId; id: string }

export const api = {
  /** Returns all preview builds. `compatible` is true for those that run in an app with this `runtimeVersion`. */
  testBuilds: (runtimeVersion: string, platform: 'ios' | 'android') =>
    request(withQuery(paths.me.testBuilds, { runtimeVersion, platform }), testBuildsResponseSchema),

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

  /** Includes places that aren't in the library. */
  searchPlaces: (query: PlaceSearchQuery, signal?: AbortSignal) =>
    request(withQuery(paths.search.places, query), placeSearchResponseSchema, { signal }),

  /** Opens a search match in a page or file that only the server has. */
  openHeldSource: (noteId: NoteId, sourceLocator: unknown, signal?: AbortSignal) =>
    request(paths.note.openHeldSource(noteId), heldSourceOpenOutcomeSchema, {
      method: 'POST',
      body: JSON.stringify({ sourceLocator }),
      signal,
    }),

  /** Loads more text around a match opened with `openHeldSource`. Refused with 409 if the text has changed. */
  readHeldSource: (noteId: NoteId, body: ReadHeldSourceRequest, signal?: AbortSignal) =>
    request(paths.note.readHeldSource(noteId), heldSourceReadResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      signal,
    }),

  getMe: () => request(paths.me.person, personSchema),

  /** `remindTasks` also sets `remindPlannedDay` and `remindDeadline`, unless they are given too. */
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

  /** Creates the token with which the share sheet saves notes. Only iPhones need one. */
  makeDeviceToken: () =>
    request(paths.me.deviceTokens, createDeviceTokenResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ platform: 'ios', label: 'Fendles app' }),
    }),

  deviceTokens: () => request(paths.me.deviceTokens, listDeviceTokensResponseSchema),

  /** The timeout is short, because the person is waiting to be signed out. */
  revokeDeviceToken: (id: string) =>
    request(paths.me.deviceToken(id), z.object({}), { method: 'DELETE', timeoutMs: 5000 }),

  reportSaveTiming: (report: SaveTimingReport) =>
    request(paths.note.saveTimings, z.object({}), { method: 'POST', body: JSON.stringify(report) }),

  deleteAccount: () => request(paths.me.person, z.object({}), { method: 'DELETE' }),

  /**
   * The person already knows that everyone in `told` will see the fendle. If anyone else would see
   * it, the server refuses to restore it.
   */
  restoreFendle: (id: FendleId, body: RestoreFendleBody, told: readonly AccountId[]) =>
    request(paths.fendle.restore(id), restoreFendleResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ ...body, told }),
    }),

  /** The description arrives through sync. */
  describeFendle: (id: FendleId) =>
    request(paths.fendle.describe(id), z.unknown(), { method: 'POST', timeoutMs: LONG_TIMEOUT_MS }),

  /** Searches for notes that belong on a fendle. The result is a change set to review. */
  fillFendle: (id: FendleId, body: FillFendleRequest) =>
    request(paths.fendle.fill(id), fillFendleResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      timeoutMs: LONG_TIMEOUT_MS,
    }),

  updateAiPrefs: (prefs: Partial<AiPrefs>) =>
    request(paths.me.aiPrefs, personSchema, { method: 'PATCH', body: JSON.stringify(prefs) }),

  /** The result arrives through sync. */
  retrySource: (noteId: NoteId) =>
    request(paths.note.retrySource(noteId), z.unknown(), { method: 'POST' }),

  getSourceText: (noteId: NoteId) => request(paths.note.sourceWords(noteId), sourceTextSchema),

  /** Makes the server read the note's web page, unless it has done so recently. */
  pageOpened: (noteId: NoteId) =>
    request(paths.note.opened(noteId), noteOpenedAnswerSchema, { method: 'POST' }),

  /** Finds related notes. "queued" means that the server has to read other notes first. */
  refreshRelated: (noteId: NoteId) =>
    request(paths.note.refreshRelated(noteId), z.object({ status: z.enum(['done', 'queued']) }), {
      method: 'POST',
    }),

  /** Changes to the thing arrive through sync. */
  lookUpAgain: (thingId: ThingId, body: LookUpAgainRequest) =>
    request(paths.thing.lookUpAgain(thingId), lookUpAgainAnswerSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      timeoutMs: LONG_TIMEOUT_MS,
    }),

  /** Looks in a note's source for something the person describes. */
  askKeepOffer: (noteId: NoteId, description: string) =>
    request(paths.note.askKeepOffer(noteId), askKeepOfferResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ description }),
      timeoutMs: LONG_TIMEOUT_MS,
    }),

  /** Runs a writing tool and returns the proposed changes. */
  transformNote: (noteId: NoteId, body: AiTransformRequest) =>
    request(paths.note.transform(noteId), aiTransformResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      timeoutMs: WRITING_TIMEOUT_MS,
    }),

  transformText: (body: AiTransformTextRequest) =>
    request(paths.note.transformText, aiTransformResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      timeoutMs: WRITING_TIMEOUT_MS,
    }),

  askLiveTranscription: () =>
    request(paths.files.liveTranscription, liveTranscriptionSchema, { method: 'POST' }),

  /** The address is valid for up to two hours. */
  getRecordingAudio: (id: string) =>
    request(
      paths.files.recordingAudio(id),
      z.object({ url: z.url(), byteSize: z.int().optional() }),
    ),

  /** Transcribes a recording again. */
  transcribeRecording: (id: string) =>
    request(paths.files.transcribeRecording(id), z.object({ started: z.boolean() }), {
      method: 'POST',
    }),

  /** Removes fillers and adds punctuation. */
  tidySpeech: (text: string) =>
    request(paths.note.tidySpeech, tidySpeechResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ text }),
      // A language model takes minutes for a long recording.
      timeoutMs: LONG_TIMEOUT_MS + 6 * text.length,
    }),

  /** Files notes that aren't on any fendle. The server responds when it is done, or after twenty seconds. */
  refileNotes: (itemIds: readonly NoteId[]) =>
    request(paths.librarian.refile, refileResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ itemIds }),
      timeoutMs: LONG_TIMEOUT_MS,
    }),

  /** Includes the extracted text, and addresses that are valid for up to two hours. */
  getNoteFiles: (noteId: NoteId) =>
    request(paths.files.ofNote(noteId), listNoteAttachmentsResponseSchema),

  saveFileText: ({ noteId, id, extractedText }: FileOfNote & { extractedText: string }) =>
    request(paths.files.one(noteId, id), noteAttachmentSchema, {
      method: 'PATCH',
      body: JSON.stringify({ extractedText }),
    }),

  readFileAgain: ({ noteId, id }: FileOfNote) =>
    request(paths.files.readAgain(noteId, id), noteAttachmentSchema, { method: 'POST' }),

  /** Adds the chosen recipes from those that the server has found in a PDF. */
  addPdfRecipes: ({ noteId, id, recipeKeys }: FileOfNote & { recipeKeys: string[] }) =>
    request(paths.files.addRecipes(noteId, id), extractPdfRecipesResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ recipeKeys }),
    }),

  duplicateNote: (id: NoteId, body: DuplicateNoteRequest) =>
    request(paths.note.duplicate(id), duplicateNoteResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      // Longer, because the note's files are copied as well.
      timeoutMs: 60_000,
    }),

  /** One page. `notesBefore` is the cursor from the previous page. */
  getRecentlyDeleted: (notesBefore?: string) =>
    request(withQuery(paths.note.recentlyDeleted, { notesBefore }), recentlyDeletedResponseSchema),

  /**
   * The person already knows that everyone in `told` will see the notes. If anyone else would see
   * them, the server refuses to restore them.
   */
  restoreNotes: (ids: readonly string[], told: readonly AccountId[]) =>
    request(paths.note.restore, restoreNotesResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ ids, told }),
    }),

  /** Restores all tasks that were deleted with these notes. */
  restoreTasks: (ids: readonly NoteId[]) =>
    request(paths.note.restoreTasks, z.object({}), {
      method: 'POST',
      body: JSON.stringify({ ids }),
    }),

  /** The deleted tasks and links of a restored note, so that the person can choose which to restore too. */
  getRestoreReview: (noteId: NoteId) =>
    request(paths.note.restoreReview(noteId), restoreReviewResponseSchema),

  saveRestoreChoices: (noteId: NoteId, choices: RestoreChoices) =>
    request(paths.note.restoreReview(noteId), restoreChoicesResponseSchema, {
      method: 'POST',
      body: JSON.stringify(choices),
    }),
}
