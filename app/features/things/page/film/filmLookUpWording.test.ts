import { idFrom } from '@fendles/core/ids/recordId'
import type { LookUpAgainAnswer } from '@fendles/core/wire/lookUpAgain'
import { expect, test } from 'vitest'
import { filmLookUpView, watchCheckMessage } from './filmLookUpWording'

const matched: LookUpAgainAnswer = {
  status: 'matched',
  match: { title: 'Solaris', year: 1972 },
  rematched: false,
  changed: [],
  kept: [],
  providers: { status: 'not_asked' },
}
const refused = (reason: string, httpStatus: number | null = null): LookUpAgainAnswer => ({
  status: 'refused',
  reason,
  httpStatus,
})

test.each<[LookUpAgainAnswer, string, string[], string | null]>([
  [
    { ...matched, changed: ['tmdbId', 'year', 'cast', 'posterUrl'], kept: ['director'] },
    'Updated from TMDB',
    ['New year, cast and poster.', 'Kept your director.'],
    null,
  ],
  [{ ...matched, changed: ['tmdbId'] }, 'Nothing new from TMDB', [], null],
  [
    { ...matched, rematched: true, providers: { status: 'cleared', region: 'GB' } },
    'Matched to Solaris (1972)',
    ['Nothing to watch in GB now.'],
    null,
  ],
  [refused('timed_out', 429), 'TMDB didn’t answer in time', ['Nothing changed.'], 'retry'],
  [refused('http', 429), 'TMDB is busy', ['Nothing changed. Try again in a minute.'], null],
  [refused('not_configured'), 'TMDB isn’t set up on this server', ['Nothing changed.'], null],
  [
    { status: 'already_saved', deleted: false, entityId: idFrom('film') },
    'You already have that one',
    ['Nothing changed.'],
    'open',
  ],
])('describes the result of a look-up: $1', (answer, headline, lines, action) => {
  const view = filmLookUpView({ ok: true, answer })
  expect(view).toMatchObject({ type: 'result', headline, lines })
  expect((view.type === 'result' && view.action?.type) || null).toBe(action)
})

test.each<[LookUpAgainAnswer, string]>([
  [
    { status: 'providers_checked', providers: { status: 'written', listsChanged: false } },
    'Checked · no change',
  ],
  [refused('timed_out', 429), 'Couldn’t check · the movie database didn’t answer'],
  [refused('http', 429), 'Couldn’t check · the movie database is busy'],
  [{ status: 'not_supported' }, 'Couldn’t check'],
])('describes the result of checking where to watch: $1', (answer, text) => {
  expect(watchCheckMessage({ ok: true, answer }).text).toBe(text)
})

test('says why a look-up has failed', () => {
  const view = filmLookUpView({ ok: false, reason: 'too_many' })
  expect(view).toMatchObject({ headline: 'Too many lookups', lines: ['Try again in a minute.'] })
  const { text } = watchCheckMessage({ ok: false, reason: 'offline' })
  expect(text).toBe('Couldn’t check · no connection')
})
