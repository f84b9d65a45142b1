import { request } from '@fendles/app/base/api/request'
import { withQuery } from '@fendles/app/base/api/withQuery'
import { confirmWhoSees } from '@fendles/app/base/frame/confirmWhoSees'
import {
  agentRunSchema,
  agentRunsResponseSchema,
  startedRunSchema,
} from '@fendles/core/wire/agentRuns'
import { activityResponseSchema } from '@fendles/core/wire/librarian'
import { paths } from '@fendles/core/wire/paths'
import { acceptedMergesResponseSchema } from '@fendles/core/wire/suggestions'
import { z } from 'zod'

const undone = z.object({ message: z.string().nullable().default(null) })

export const agentRunsApi = {
  startPass: () => request(paths.librarian.runs, startedRunSchema, { method: 'POST' }),

  /** Starts planning new fendles for the whole library. */
  startRebuild: () => request(paths.librarian.rebuild, startedRunSchema, { method: 'POST' }),

  /** Newest first. */
  list: () => request(paths.librarian.runs, agentRunsResponseSchema),

  read: (id: string) => request(paths.librarian.run(id), agentRunSchema),

  /** Recent changes. `cursor` comes from the previous page. */
  activity: (cursor?: string) =>
    request(withQuery(paths.librarian.activity, { cursor }), activityResponseSchema),

  acceptedMerges: () => request(paths.librarian.merges, acceptedMergesResponseSchema),

  /** The response has a message if part of the change couldn't be undone. */
  undoAct: (id: string) =>
    confirmWhoSees({
      send: (told) =>
        request(paths.librarian.undoAction(id), undone, {
          method: 'POST',
          body: JSON.stringify({ told }),
        }),
      confirm: 'Undo',
    }),
}
