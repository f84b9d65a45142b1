import { type AiPrefs, aiPrefsResponseSchema } from '@fendles/core/wire/aiPrefs'
import type { NotificationTarget } from '@fendles/core/wire/notificationTargets'
import { paths } from '@fendles/core/wire/paths'
import {
  type LibrarianAutonomy,
  personSchema,
  type UpdatePersonRequest,
} from '@fendles/core/wire/person'
import { refileResponseSchema } from '@fendles/core/wire/refile'
import type { RestoreFendleBody } from '@fendles/core/wire/restoreFendle'
import type { SaveTimingReport } from '@fendles/core/wire/saveTiming'
import { z } from 'zod'
import { request } from './request'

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

  /** Has loose notes filed. The server answers when it is done, or after twenty seconds. */
  refileNotes: (itemIds: readonly string[]) =>
    request(paths.librarian.refile, refileResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ itemIds }),
      timeoutMs: 40_000,
    }),
}
