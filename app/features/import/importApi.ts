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
  /** Ends the code before it. */
  makeCode: () => request(paths.imports.pairingCodes, pairingCodeSchema, { method: 'POST' }),

  latest: () => request(paths.imports.latest, latestImportResponseSchema),

  open: () => request(paths.imports.open, openImportsResponseSchema),

  read: (batchId: string) => request(paths.imports.batch(batchId), importBatchResponseSchema),

  /** Begins to bring its notes into the library, or goes on with it. */
  commit: (batchId: string, choices: CommitImportRequest) =>
    request(paths.imports.commit(batchId), z.unknown(), {
      method: 'POST',
      body: JSON.stringify(choices),
    }),
}
