import { olderNotesRunSchema } from '@fendles/core/wire/olderNotes'
import { paths } from '@fendles/core/wire/paths'
import { request } from '../../base/api/request'

/** Starts processing the links of older notes, and reads the progress. */
export const olderNotesApi = {
  latest: () => request(paths.me.latestMediaBackfill, olderNotesRunSchema.nullable()),

  start: () => request(paths.me.mediaBackfills, olderNotesRunSchema, { method: 'POST' }),

  answer: ({ id, goAhead }: { id: string; goAhead: boolean }) =>
    request(paths.me.mediaBackfillAnswer(id), olderNotesRunSchema, {
      method: 'POST',
      body: JSON.stringify({ goAhead }),
    }),
}
