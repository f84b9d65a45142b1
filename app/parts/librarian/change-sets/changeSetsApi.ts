import { request } from '@fendles/app/base/api/request'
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
    choose(librarian.applyChangeSet(id), applyChangeSetResponseSchema, actionIds),

  dismiss: (id: string, actionIds?: readonly string[]) =>
    choose(librarian.dismissChangeSet(id), changeSetDetailSchema, actionIds),

  /** Proposes again what was dismissed. */
  reopen: (id: string, actionIds?: readonly string[]) =>
    choose(librarian.reopenChangeSet(id), changeSetDetailSchema, actionIds),

  undo: (id: string, actionIds?: readonly string[]) =>
    choose(librarian.undoChangeSet(id), undoChangeSetResponseSchema, actionIds),
}

function choose<Schema extends z.ZodType>(
  path: string,
  schema: Schema,
  actionIds: readonly string[] | undefined,
) {
  const body = JSON.stringify({ actionIds })
  return request(path, schema, { method: 'POST', body, timeoutMs: CHANGE_LIMIT_MS })
}
