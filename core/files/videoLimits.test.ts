import { expect, test } from 'vitest'
import { VIDEO_UPLOAD_MAX_BYTES, VIDEO_UPLOAD_MAX_SECONDS } from '../ids/limits'
import { videoLimitProblem, videoMimeOf } from './videoLimits'

test.each([
  ['VIDEO/MP4', 'video/mp4'],
  ['video/x-m4v', 'video/mp4'],
  ['https://a.test/clip.MOV?x=1', 'video/quicktime'],
  ['clip.mov.zip', null],
  ['video/webm', null],
])('the supported video type of %s is %s', (text, mime) => {
  expect(videoMimeOf(text)).toBe(mime)
})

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
