import { olderNotesRunSchema } from '@fendles/core/wire/olderNotes'
import { paths } from '@fendles/core/wire/paths'
import { request } from '../../base/api/request'

/** Asks the server to read links that it has never read, such as those in imported notes. */
export const olderNotesApi = {
  latest: () => request(paths.me.latestMediaBackfill, olderNotesRunSchema.nullable()),

  start: () => request(paths.me.mediaBackfills, olderNotesRunSchema, { method: 'POST' }),

  /** Answers whether to go on, after the server has estimated the cost. */
  answer: ({ id, goAhead }: { id: string; goAhead: boolean }) =>
    request(paths.me.mediaBackfillAnswer(id), olderNotesRunSchema, {
      method: 'POST',
      body: JSON.stringify({ goAhead }),
    }),
}
