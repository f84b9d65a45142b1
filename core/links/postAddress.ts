import { locateOnPlatform, type SocialPlatform } from './socialPlatforms'

type PostPath = {
  host: string
  segments: string[]
  /** The segments in lower case. */
  words: string[]
  params: URLSearchParams
}

const CODE = /^[\w-]{5,64}$/
const VIDEO_ID = /^[\w-]{11}$/
const NUMBER_ID = /^\d{6,32}$/
const SHORT_CODE = /^[a-z\d]{5,32}$/i
const POST_ID = /^(?:\d{6,32}|pfbid[a-zA-Z\d]{10,80})$/
const PIN = /^[\w-]{6,64}$/

const READERS: Record<SocialPlatform, (path: PostPath) => string | null> = {
  instagram: readInstagram,
  tiktok: readTiktok,
  youtube: readYoutube,
  x: readX,
  threads: readThreads,
  bluesky: readBluesky,
  reddit: readReddit,
  linkedin: readLinkedin,
  facebook: readFacebook,
  pinterest: readPinterest,
}

/** The address of a post on a social platform, the same for most links to it. Null if the link isn't a post. */
export function postAddress(link: string): string | null {
  const located = locateOnPlatform(link)
  if (!located) return null
  const { platform, host, url } = located
  const segments = url.pathname.split('/').filter((segment) => segment !== '')
  const words = segments.map((segment) => segment.toLowerCase())
  return READERS[platform]({ host, segments, words, params: url.searchParams })
}

function readInstagram(path: PostPath): string | null {
  const found = idAfter(path, ['p', 'reel', 'reels', 'tv'], CODE)
  return found && `https://www.instagram.com/p/${found.id}/`
}

function readTiktok(path: PostPath): string | null {
  const found = idAfter(path, ['video', 'photo'], NUMBER_ID)
  if (found) {
    const { id, marker, before } = found
    return isHandle(before) ? `https://www.tiktok.com/${before}/${marker}/${id}` : null
  }
  const [first, second] = path.segments
  const isOnMainHost = path.host === 'tiktok.com'
  if (isOnMainHost && path.words[0] !== 't') return null
  const code = isOnMainHost ? second : first
  if (!fits(code, SHORT_CODE)) return null
  return `https://vm.tiktok.com/${code}/`
}

function readYoutube({ host, segments, words, params }: PostPath): string | null {
  const [first, second] = segments
  const kind = words[0] ?? ''
  let id: string | null | undefined = null
  if (host === 'youtu.be') id = first
  else if (kind === 'watch') id = params.get('v')
  else if (['shorts', 'live', 'embed', 'v'].includes(kind)) id = second
  return fits(id, VIDEO_ID) ? `https://www.youtube.com/watch?v=${id}` : null
}

function readX(path: PostPath): string | null {
  const found = idAfter(path, ['status', 'statuses'], NUMBER_ID)
  if (!found?.before) return null
  return `https://x.com/${found.before}/status/${found.id}`
}

function readThreads(path: PostPath): string | null {
  const found = idAfter(path, ['post'], CODE)
  if (found) {
    const { id, before } = found
    return isHandle(before) ? `https://www.threads.com/${before}/post/${id}` : null
  }
  const code = path.segments[1]
  if (path.words[0] !== 'share' || !fits(code, CODE)) return null
  return `https://www.threads.com/share/${code}/`
}

function readBluesky(path: PostPath): string | null {
  const found = idAfter(path, ['post'], SHORT_CODE)
  if (!found || path.words[found.at - 2] !== 'profile') return null
  return `https://bsky.app/profile/${found.before}/post/${found.id}`
}

function readReddit(path: PostPath): string | null {
  if (path.host === 'redd.it') {
    const id = path.segments[0]
    return fits(id, SHORT_CODE) ? `https://www.reddit.com/comments/${id}/` : null
  }
  const found = idAfter(path, ['comments'], SHORT_CODE)
  if (!found) return null
  const community = path.words[found.at - 2] === 'r' ? `r/${found.before}/` : ''
  return `https://www.reddit.com/${community}comments/${found.id}/`
}

function readLinkedin({ segments, words }: PostPath): string | null {
  const urn = words.find((word) => word.startsWith('urn:li:'))
  const titleAt = words.indexOf('posts') + 1
  const title = titleAt > 0 ? segments[titleAt] : undefined
  const id = urn ? urn.slice(urn.lastIndexOf(':') + 1) : title?.match(/\d{15,32}/g)?.at(-1)
  if (!fits(id, NUMBER_ID)) return null
  return `https://www.linkedin.com/feed/update/urn:li:activity:${id}/`
}

function readFacebook(path: PostPath): string | null {
  const { host, segments, words, params } = path
  const site = 'https://www.facebook.com'
  const [first] = segments
  if (host === 'fb.watch') {
    if (!fits(first, CODE)) return null
    return `https://fb.watch/${first}/`
  }

  const reel = idAfter(path, ['reel', 'reels'], NUMBER_ID)
  if (reel) return `${site}/reel/${reel.id}`

  const video = words[0] === 'watch' ? params.get('v') : idAfter(path, ['videos'], NUMBER_ID)?.id
  if (fits(video, NUMBER_ID)) return `${site}/watch/?v=${video}`
  if (words[0] === 'watch') return null

  if (words[0] === 'share' && segments.length >= 2) {
    const code = segments.at(-1)
    if (!fits(code, CODE)) return null
    return `${site}/${segments.join('/')}/`
  }

  const post = idAfter(path, ['posts'], POST_ID)
  if (post?.before) return `${site}/${post.before}/posts/${post.id}`
  return readFacebookQuery(words[0], params)
}

/** Reads addresses that have the post's id in the query string, such as "story.php?story_fbid=123456". */
function readFacebookQuery(page: string | undefined, params: URLSearchParams): string | null {
  const id = params.get('story_fbid') ?? params.get('fbid')
  if (!fits(id, POST_ID)) return null
  const site = 'https://www.facebook.com'
  if (page === 'photo') return `${site}/photo/?fbid=${id}`
  if (page === 'photo.php') return `${site}/photo.php?fbid=${id}`
  if (page !== 'permalink.php' && page !== 'story.php') return null
  const author = params.get('id')
  return `${site}/${page}?story_fbid=${id}${author ? `&id=${author}` : ''}`
}

function readPinterest(path: PostPath): string | null {
  if (path.host === 'pin.it') {
    const code = path.segments[0]
    return fits(code, CODE) ? `https://pin.it/${code}` : null
  }
  const found = idAfter(path, ['pin'], PIN)
  if (!found) return null
  // The address of a pin may have its title before the number.
  const id = /\d{6,32}$/.exec(found.id)?.[0] ?? found.id
  return `https://www.pinterest.com/pin/${id}/`
}

function idAfter({ segments, words }: PostPath, markers: readonly string[], shape: RegExp) {
  const at = words.slice(0, -1).findIndex((word) => markers.includes(word))
  const marker = words[at]
  const id = segments[at + 1]
  if (marker === undefined || !fits(id, shape)) return null
  return { id, at, marker, before: segments[at - 1] }
}

function fits(text: string | null | undefined, shape: RegExp): text is string {
  return text != null && shape.test(text)
}

function isHandle(segment: string | undefined): boolean {
  return segment !== undefined && /^@./.test(segment)
}
