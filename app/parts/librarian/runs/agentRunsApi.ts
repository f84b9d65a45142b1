import { request } from '@fendles/app/base/api/request'
import { withQuery } from '@fendles/app/base/api/withQuery'
import { tellingWhoSees } from '@fendles/app/base/frame/tellingWhoSees'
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

/** What the app asks about the Librarian's runs, and about what they changed. */
export const agentRunsApi = {
  /** Has it go through the library now. */
  startPass: () => request(paths.librarian.runs, startedRunSchema, { method: 'POST' }),

  /** Has it plan new fendles for the whole library. */
  startRebuild: () => request(paths.librarian.rebuild, startedRunSchema, { method: 'POST' }),

  /** The newest first. */
  list: () => request(paths.librarian.runs, agentRunsResponseSchema),

  read: (id: string) => request(paths.librarian.run(id), agentRunSchema),

  /** One page of what was changed; `cursor` is that of the page before it. */
  activity: (cursor?: string) =>
    request(withQuery(paths.librarian.activity, { cursor }), activityResponseSchema),

  acceptedMerges: () => request(paths.librarian.merges, acceptedMergesResponseSchema),

  /** Takes one change back. The answer's message says what of it had to stay. */
  undoAct: (id: string) =>
    tellingWhoSees({
      send: (told) =>
        request(paths.librarian.undoAction(id), undone, {
          method: 'POST',
          body: JSON.stringify({ told }),
        }),
      confirm: 'Undo',
    }),
}
