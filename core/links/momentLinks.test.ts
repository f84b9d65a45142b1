import { expect, test } from 'vitest'
import { externalSeekUrl, formatSeekLink, seekSecondsFor } from './momentLinks'

test.each([
  ['#t=75', 75],
  ['#a=1&t=1:02', 62],
  ['#t=1:00:05', 3605],
  ['#t=npt:10,20', 10],
  ['#t=1%3A02', 62],
  ['#t&t=4', 4],
  ['#t=soon&t=4', null],
  ['#t=%E0', null],
  ['#t=1:2:3:4', null],
  ['', null],
])('reads the start time of a link ending in %j as %j', (fragment, startSec) => {
  expect(seekSecondsFor(`https://a.example${fragment}`, 'https://a.example')).toBe(startSec)
})

test('plays a moment in the app only if it is in the note’s own source', () => {
  const link = formatSeekLink('https://a.example/v#old', 12.7)
  expect(link).toBe('https://a.example/v#t=12')
  expect(seekSecondsFor(link, 'https://www.a.example/v/#t=1')).toBe(12)
  expect(seekSecondsFor(link, 'https://a.example/w')).toBeNull()
  expect(seekSecondsFor(link, null)).toBeNull()
})

test.each([
  ['https://www.youtube.com/watch?v=a&t=3#t=9', null, 'https://www.youtube.com/watch?v=a&t=75s'],
  ['https://youtu.be/a', null, 'https://youtu.be/a?t=75s'],
  ['https://a.example/v', 'youtube', 'https://a.example/v?t=75s'],
  ['https://a.example/v#t=9', 'vimeo', 'https://a.example/v'],
  ['notyoutube.com', 'youtube', 'notyoutube.com'],
])('outside the app, a moment of %s opens $2', (address, platform, url) => {
  expect(externalSeekUrl(address, 75.5, platform)).toBe(url)
})
