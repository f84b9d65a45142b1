import { expect, test } from 'vitest'
import { VIDEO_UPLOAD_MAX_BYTES, VIDEO_UPLOAD_MAX_SECONDS } from '../limits/limits'
import { videoLimitProblem } from './videoLimits'

test.each([
  ['allows a video at both limits', VIDEO_UPLOAD_MAX_BYTES, VIDEO_UPLOAD_MAX_SECONDS, null],
  [
    'says “too large” if a video is also too long',
    VIDEO_UPLOAD_MAX_BYTES + 1,
    VIDEO_UPLOAD_MAX_SECONDS + 1,
    'too_large',
  ],
  [
    'rejects a video that is too long, even if its size is unknown',
    null,
    VIDEO_UPLOAD_MAX_SECONDS + 1,
    'too_long',
  ],
  ['allows a video of unknown size and length', null, null, null],
])('%s', (_case, byteSize, durationSec, problem) => {
  expect(videoLimitProblem({ byteSize, durationSec })).toBe(problem)
})
