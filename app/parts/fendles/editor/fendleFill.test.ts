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
  [{ proposed: true, considered: 9 }, null],
  [{ requests: 3, failedRequests: 3, considered: 9 }, 'Couldn’t check your notes'],
  [{ requests: 3, failedRequests: 1, considered: 9 }, 'Looked at 9 notes · none fit'],
  [{ skipped: 'no_fendle_text' as const }, 'This name is too general'],
  [{}, 'Nothing in your notes fits yet'],
])('describes the result %o as "%s"', (answer, line) => {
  expect(fendleFillOutcomeLine({ ...NOTHING, ...answer })).toBe(line)
})
