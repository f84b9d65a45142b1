import { type AiPrefs, aiPrefsResponseSchema } from '@fendles/core/wire/aiPrefs'
import { type AiTransformRequest, aiTransformResponseSchema } from '@fendles/core/wire/aiTransform'
import { askKeepOfferResponseSchema } from '@fendles/core/wire/keepOffers'
import {
  type DuplicateNoteRequest,
  duplicateNoteResponseSchema,
  restoreNotesResponseSchema,
} from '@fendles/core/wire/noteActions'
import type { NotificationTarget } from '@fendles/core/wire/notificationTargets'
import { paths } from '@fendles/core/wire/paths'
import {
  type LibrarianAutonomy,
  personSchema,
  type UpdatePersonRequest,
} from '@fendles/core/wire/person'
import { recentlyDeletedResponseSchema } from '@fendles/core/wire/recentlyDeleted'
import { refileResponseSchema } from '@fendles/core/wire/refile'
import type { RestoreFendleBody } from '@fendles/core/wire/restoreFendle'
import {
  type RestoreChoices,
  restoreChoicesResponseSchema,
  restoreReviewResponseSchema,
} from '@fendles/core/wire/restoreReview'
import type { SaveTimingReport } from '@fendles/core/wire/saveTiming'
import { z } from 'zod'
import { request } from './request'
import { withQuery } from './withQuery'

/** What the screens ask of the server, by name. */
export const api = {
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

  reportSaveTiming: (report: SaveTimingReport) =>
    request(paths.note.saveTimings, z.object({}), { method: 'POST', body: JSON.stringify(report) }),

  deleteAccount: () => request(paths.me.person, z.object({}), { method: 'DELETE' }),

  restoreFendle: (id: string, body: RestoreFendleBody) =>
    request(paths.fendle.restore(id), z.object({}), {
      method: 'POST',
      body: JSON.stringify(body),
    }),

  updateAiPrefs: (prefs: Partial<AiPrefs>) =>
    request(paths.me.aiPrefs, aiPrefsResponseSchema, {
      method: 'PATCH',
      body: JSON.stringify(prefs),
    }),

  /** Has a note's source read again, which the note's row then tells of. */
  retrySource: (noteId: string) =>
    request(paths.note.retrySource(noteId), z.unknown(), { method: 'POST' }),

  /** Asks for a part of what a note was made from, in the person's words. */
  askKeepOffer: (noteId: string, description: string) =>
    request(paths.note.askKeepOffer(noteId), askKeepOfferResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ description }),
    }),

  /** Runs a writing tool, which answers what it would change. */
  transformNote: (noteId: string, body: AiTransformRequest) =>
    request(paths.note.transform(noteId), aiTransformResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      // As long as the server lets a model write.
      timeoutMs: 70_000,
    }),

  /** Has loose notes filed. The server answers when it is done, or after twenty seconds. */
  refileNotes: (itemIds: readonly string[]) =>
    request(paths.librarian.refile, refileResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ itemIds }),
      timeoutMs: 40_000,
    }),

  duplicateNote: (id: string, body: DuplicateNoteRequest) =>
    request(paths.note.duplicate(id), duplicateNoteResponseSchema, {
      method: 'POST',
      body: JSON.stringify(body),
      // Its files are copied too.
      timeoutMs: 60_000,
    }),

  /** One page; `notesBefore` is the cursor of the page before it. */
  getRecentlyDeleted: (notesBefore?: string) =>
    request(withQuery(paths.note.recentlyDeleted, { notesBefore }), recentlyDeletedResponseSchema),

  restoreNotes: (ids: readonly string[]) =>
    request(paths.note.restore, restoreNotesResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ ids }),
    }),

  getRestoreReview: (noteId: string) =>
    request(paths.note.restoreReview(noteId), restoreReviewResponseSchema),

  saveRestoreChoices: (noteId: string, choices: RestoreChoices) =>
    request(paths.note.restoreReview(noteId), restoreChoicesResponseSchema, {
      method: 'POST',
      body: JSON.stringify(choices),
    }),
}
