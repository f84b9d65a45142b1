import { expect, test } from 'vitest'
import { VIDEO_UPLOAD_MAX_BYTES, VIDEO_UPLOAD_MAX_SECONDS } from '../ids/limits'
import { videoLimitProblem, videoMimeOf } from './videoLimits'

test.each([
  ['VIDEO/MP4', 'video/mp4'],
  ['video/x-m4v', 'video/mp4'],
  ['https://a.test/clip.MOV?x=1', 'video/quicktime'],
  ['clip.mov.zip', null],
  ['video/webm', null],
])('the type of %s is %s', (text, mime) => {
  expect(videoMimeOf(text)).toBe(mime)
})

test.each([
  [VIDEO_UPLOAD_MAX_BYTES, VIDEO_UPLOAD_MAX_SECONDS, null],
  [VIDEO_UPLOAD_MAX_BYTES + 1, VIDEO_UPLOAD_MAX_SECONDS + 1, 'too_large'],
  [null, VIDEO_UPLOAD_MAX_SECONDS + 1, 'too_long'],
  [null, null, null],
])(
  'the problem with a video of %s bytes and %s seconds is %s',
  (byteSize, durationSec, problem) => {
    expect(videoLimitProblem({ byteSize, durationSec })).toBe(problem)
  },
)
