import { request } from '@fendles/app/base/api/request'
import { confirmWhoSees } from '@fendles/app/base/frame/confirmWhoSees'
import type { AccountId } from '@fendles/core/ids/recordId'
import {
  applyChangeSetResponseSchema,
  changeSetDetailSchema,
  changeSetsResponseSchema,
  undoChangeSetResponseSchema,
} from '@fendles/core/wire/librarian'
import { paths } from '@fendles/core/wire/paths'
import type { z } from 'zod'

const { librarian } = paths

/** Long enough for small changes. The server makes large ones after it has answered. */
const CHANGE_TIMEOUT_MS = 30_000

/** Without action ids, a call applies to all acts of the change set. */
export const changeSetsApi = {
  /**
   * Change sets with suggestions that are open or being applied, and the latest one that the Librarian applied by
   * itself in the past day.
   */
  list: () => request(librarian.changeSets, changeSetsResponseSchema),

  read: (id: string) => request(librarian.changeSet(id), changeSetDetailSchema),

  apply: (id: string, actionIds?: readonly string[]) =>
    confirmWhoSees({
      send: (told) =>
        post(librarian.applyChangeSet(id), applyChangeSetResponseSchema, { actionIds, told }),
      confirm: 'Apply',
    }),

  dismiss: (id: string, actionIds?: readonly string[]) =>
    post(librarian.dismissChangeSet(id), changeSetDetailSchema, { actionIds }),

  reopen: (id: string, actionIds?: readonly string[]) =>
    post(librarian.reopenChangeSet(id), changeSetDetailSchema, { actionIds }),

  /** Asks for confirmation if undoing would show more to people who aren't in `told`. */
  undo: (id: string, { actionIds, told }: ChosenActs = {}) =>
    confirmWhoSees({
      send: (allTold) =>
        post(librarian.undoChangeSet(id), undoChangeSetResponseSchema, {
          actionIds,
          told: allTold,
        }),
      confirm: 'Put back',
      told,
    }),
}

export type ChosenActs = { actionIds?: readonly string[]; told?: readonly AccountId[] }

function post<Schema extends z.ZodType>(path: string, schema: Schema, chosen: ChosenActs) {
  const body = JSON.stringify(chosen)
  return request(path, schema, { method: 'POST', body, timeoutMs: CHANGE_TIMEOUT_MS })
}
