import {
  type CommitImportRequest,
  importBatchResponseSchema,
  latestImportResponseSchema,
  openImportsResponseSchema,
  pairingCodeSchema,
} from '@fendles/core/wire/imports'
import { paths } from '@fendles/core/wire/paths'
import { z } from 'zod'
import { request } from '../../base/api/request'

export const importApi = {
  /** The previous code becomes invalid. */
  makeCode: () => request(paths.imports.pairingCodes, pairingCodeSchema, { method: 'POST' }),

  latest: () => request(paths.imports.latest, latestImportResponseSchema),

  listOpen: () => request(paths.imports.open, openImportsResponseSchema),

  read: (batchId: string) => request(paths.imports.batch(batchId), importBatchResponseSchema),

  discard: (batchId: string) =>
    request(paths.imports.batch(batchId), z.unknown(), { method: 'DELETE' }),

  commit: (batchId: string, choices: CommitImportRequest) =>
    request(paths.imports.commit(batchId), z.unknown(), {
      method: 'POST',
      body: JSON.stringify(choices),
    }),
}
