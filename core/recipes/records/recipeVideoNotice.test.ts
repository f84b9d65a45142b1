/*
 * Checks the sentence and buttons for a video that wasn't opened, including a missing reason and
 * platforms without a name to show.
 */
import { expect, test } from 'vitest'
import { recipeVideoNoticeOf } from './recipeVideoNotice'

test.each([
  ['This video is no longer on TikTok.', 'gone', 'TikTok', ['type_in']],
  ['This video is no longer on the site.', 'gone', null, ['type_in']],
  ['The site didn’t respond.', 'no_answer', 'web', ['retry']],
  ['The video couldn’t be opened.', undefined, 'x', ['retry', 'type_in']],
])('explains why there is no video: “%s”', (sentence, reason, platform, buttons) => {
  const video = { state: 'not_opened', reason }
  expect(recipeVideoNoticeOf(video, platform)).toEqual({ sentence, buttons })
})

test('shows no notice if the video was opened, or if only a newer app knows the reason', () => {
  expect(recipeVideoNoticeOf({ state: 'opened', reason: 'gone' }, null)).toBeNull()
  // `toString` exists on every plain object, so this fails if reasons are looked up through the
  // prototype.
  expect(recipeVideoNoticeOf({ state: 'not_opened', reason: 'toString' }, null)).toBeNull()
})
