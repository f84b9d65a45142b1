import { expect, test } from 'vitest'
import { videoMimeOf } from './videoMimeOf'

test.each([
  ['VIDEO/MP4', 'video/mp4'],
  ['video/x-m4v', 'video/mp4'],
  ['https://a.test/clip.MOV?x=1', 'video/quicktime'],
  ['clip.mov.zip', null],
  ['video/webm', null],
])('the supported video type of %s is %s', (text, mime) => {
  expect(videoMimeOf(text)).toBe(mime)
})
