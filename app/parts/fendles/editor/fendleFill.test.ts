import { expect, test } from 'vitest'
import { fendleFillOutcomeLine } from './fendleFill'

const NOTHING = {
  proposed: false,
  changeSetId: null,
  requests: 0,
  failedRequests: 0,
  considered: 0,
}

test.each([
  [
    'only failed requests',
    { requests: 3, failedRequests: 3, considered: 9 },
    'Couldn’t check your notes',
  ],
  [
    'some failed requests',
    { requests: 3, failedRequests: 1, considered: 9 },
    'Looked at 9 notes · none fit',
  ],
  [
    'a fendle name that is too general',
    { skipped: 'no_fendle_text' as const },
    'This name is too general',
  ],
  ['no similar notes', {}, 'Nothing in your notes fits yet'],
])('describes a search with %s', (_result, answer, line) => {
  expect(fendleFillOutcomeLine({ ...NOTHING, ...answer })).toBe(line)
})

test('says nothing if there is a proposal to review', () => {
  expect(fendleFillOutcomeLine({ ...NOTHING, proposed: true, considered: 9 })).toBeNull()
})
