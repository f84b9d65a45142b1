import { expect, test } from 'vitest'
import { postAddress } from './postAddress'
import { detectSocialPlatform } from './socialPlatforms'

test.each([
  ['https://m.youtube.com/@someone', 'youtube'],
  ['http://WWW.X.com', 'x'],
  ['https://in.pinterest.com/', 'pinterest'],
  ['https://music.youtube.com/watch?v=dQw4w9WgXcQ', null],
  ['ftp://x.com/', null],
  ['x.com', null],
])('%s isn’t a post. Its platform is %j', (link, platform) => {
  expect(detectSocialPlatform(link)).toBe(platform)
  expect(postAddress(link)).toBeNull()
})

test.each([
  ['https://instagram.com/me/Reel/Cab_1-2/?utm_source=x', 'https://www.instagram.com/p/Cab_1-2/'],
  ['https://www.tiktok.com/@me/video/7123456', 'https://www.tiktok.com/@me/video/7123456'],
  ['https://youtu.be/dQw4w9WgXcQ?t=4', 'https://www.youtube.com/watch?v=dQw4w9WgXcQ'],
  ['https://youtube.com/watch?v=dQw4w9WgXcQ', 'https://www.youtube.com/watch?v=dQw4w9WgXcQ'],
  ['https://youtube.com/shorts/dQw4w9WgXcQ', 'https://www.youtube.com/watch?v=dQw4w9WgXcQ'],
  ['https://mobile.twitter.com/i/me/statuses/123456', 'https://x.com/me/status/123456'],
  ['https://threads.net/@me/post/Cab_1', 'https://www.threads.com/@me/post/Cab_1'],
  ['https://bsky.app/profile/me.dev/post/3kabc', 'https://bsky.app/profile/me.dev/post/3kabc'],
  [
    'https://old.reddit.com/r/Food/comments/abc12/title',
    'https://www.reddit.com/r/Food/comments/abc12/',
  ],
  ['https://reddit.com/comments/abc12', 'https://www.reddit.com/comments/abc12/'],
  ['https://redd.it/abc12', 'https://www.reddit.com/comments/abc12/'],
  [
    'https://linkedin.com/posts/me_10-tips-activity-7123456789012345678-aB1c',
    'https://www.linkedin.com/feed/update/urn:li:activity:7123456789012345678/',
  ],
  [
    'https://linkedin.com/feed/update/urn:li:share:7123456',
    'https://www.linkedin.com/feed/update/urn:li:activity:7123456/',
  ],
  ['https://fb.com/me/videos/123456', 'https://www.facebook.com/watch/?v=123456'],
  ['https://facebook.com/reel/123456', 'https://www.facebook.com/reel/123456'],
  [
    'https://facebook.com/me/posts/pfbid0123456789',
    'https://www.facebook.com/me/posts/pfbid0123456789',
  ],
  [
    'https://m.facebook.com/story.php?id=42&story_fbid=123456',
    'https://www.facebook.com/story.php?story_fbid=123456&id=42',
  ],
  ['https://facebook.com/photo?id=42&fbid=123456', 'https://www.facebook.com/photo/?fbid=123456'],
  ['https://pinterest.co.uk/pin/apple-pie--123456789/', 'https://www.pinterest.com/pin/123456789/'],
  ['https://www.tiktok.com/t/ZT8abc/', 'https://vm.tiktok.com/ZT8abc/'],
  ['https://vt.tiktok.com/ZT8abc', 'https://vm.tiktok.com/ZT8abc/'],
  ['https://threads.com/share/Cab_1', 'https://www.threads.com/share/Cab_1/'],
  ['https://fb.watch/Cab_1/', 'https://fb.watch/Cab_1/'],
  ['https://facebook.com/share/r/Cab_1/', 'https://www.facebook.com/share/r/Cab_1/'],
  ['https://pin.it/Cab_1', 'https://pin.it/Cab_1'],
])('%s is the post %s', (link, address) => {
  expect(postAddress(link)).toBe(address)
})

test.each([
  'https://tiktok.com/video/7123456',
  'https://youtu.be/dQw4w9WgXc',
  'https://x.com/status/123456',
  'https://bsky.app/me.dev/post/3kabc',
  'https://instagram.com/p/abc/reel/Cab_1',
  'https://linkedin.com/urn:li:activity:x/posts/me-7123456789012345678',
  'https://facebook.com/watch/123/videos/123456?v=x',
])('%s isn’t a valid link to a post', (link) => {
  expect(postAddress(link)).toBeNull()
})
