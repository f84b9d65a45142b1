import { request } from '@fendles/app/base/api/request'
import { tellingWhoSees } from '@fendles/app/base/frame/tellingWhoSees'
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

/** As long as the server takes before it goes on in a run. */
const CHANGE_LIMIT_MS = 30_000

/** What the Librarian proposes, on the server. Without ids, each call means all acts of the set. */
export const changeSetsApi = {
  /** Those that wait for the person, and what the last night did. */
  list: () => request(librarian.changeSets, changeSetsResponseSchema),

  read: (id: string) => request(librarian.changeSet(id), changeSetDetailSchema),

  apply: (id: string, actionIds?: readonly string[]) =>
    tellingWhoSees({
      send: (told) =>
        choose(librarian.applyChangeSet(id), applyChangeSetResponseSchema, { actionIds, told }),
      confirm: 'Apply',
    }),

  dismiss: (id: string, actionIds?: readonly string[]) =>
    choose(librarian.dismissChangeSet(id), changeSetDetailSchema, { actionIds }),

  /** Proposes again what was dismissed. */
  reopen: (id: string, actionIds?: readonly string[]) =>
    choose(librarian.reopenChangeSet(id), changeSetDetailSchema, { actionIds }),

  /** `told` has people of whom the person knows that they will see more by it. */
  undo: (id: string, { actionIds, told }: Chosen = {}) =>
    tellingWhoSees({
      send: (allTold) =>
        choose(librarian.undoChangeSet(id), undoChangeSetResponseSchema, {
          actionIds,
          told: allTold,
        }),
      confirm: 'Put back',
      told,
    }),
}

type Chosen = { actionIds?: readonly string[]; told?: readonly AccountId[] }

function choose<Schema extends z.ZodType>(path: string, schema: Schema, chosen: Chosen) {
  const body = JSON.stringify(chosen)
  return request(path, schema, { method: 'POST', body, timeoutMs: CHANGE_LIMIT_MS })
}
