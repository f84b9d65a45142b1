import { expect, test } from 'vitest'
import { recipeVideoNoticeOf } from './recipeVideoNotice'

test.each([
  ['gone', 'TikTok', 'This video is no longer on TikTok.', ['type_in']],
  ['gone', null, 'This video is no longer on the site.', ['type_in']],
  ['no_answer', 'web', 'The site didn’t respond.', ['retry']],
  [undefined, 'x', 'The video couldn’t be opened.', ['retry', 'type_in']],
])('explains why a video wasn’t opened: %s on %s', (reason, platform, sentence, buttons) => {
  const video = { state: 'not_opened', reason }
  expect(recipeVideoNoticeOf(video, platform)).toEqual({ sentence, buttons })
})

test('shows no notice if the video was opened or this app doesn’t know the reason', () => {
  expect(recipeVideoNoticeOf({ state: 'opened', reason: 'gone' }, null)).toBeNull()
  expect(recipeVideoNoticeOf({ state: 'not_opened', reason: 'toString' }, null)).toBeNull()
})
