import { withoutEscapes } from '../values/withoutEscapes'
import { wholeSeconds } from '../wording/formatClock'
import { isOnSite } from './isOnSite'
import { parseWebAddress, sameAddress } from './webAddress'

// "#t=75" at the end of a link starts the video or recording at 75 seconds.

const VIDEO_SITES = ['youtube.com', 'youtu.be']

export function formatSeekLink(address: string, seconds: number): string {
  return `${withoutFragment(address)}#t=${wholeSeconds(seconds)}`
}

/** Where playback starts, in seconds, if `link` points to a moment in this source. */
export function seekSecondsFor(link: string, sourceUrl: string | null): number | null {
  if (sourceUrl === null) return null
  const page = withoutFragment(link)
  if (!sameAddress(page, withoutFragment(sourceUrl))) return null
  const parts = link.slice(page.length + 1).split('&')
  const [, value] = parts.map((part) => part.split('=')).find(isMoment) ?? []
  return value === undefined ? null : readMoment(value)
}

function isMoment([key, value]: string[]): boolean {
  return key === 't' && value !== undefined
}

/** On YouTube, the address that opens this moment. On other sites, the plain address. */
export function externalSeekUrl(
  address: string,
  seconds: number,
  platform?: string | null,
): string {
  const page = withoutFragment(address)
  const url = parseWebAddress(page)
  const isVideoSite = url !== null && isOnSite(url.hostname, VIDEO_SITES)
  if (!url || (platform !== 'youtube' && !isVideoSite)) return page
  url.searchParams.set('t', `${wholeSeconds(seconds)}s`)
  return url.href
}

function readMoment(value: string): number | null {
  const [moment = ''] = withoutEscapes(value).replace(/^npt:/, '').split(',')
  const clock = moment.trim().split(':')
  const isClock = clock.length <= 3 && clock.every((part) => /^\d+(?:\.\d+)?$/.test(part))
  return isClock ? clock.reduce((total, part) => total * 60 + Number(part), 0) : null
}

function withoutFragment(address: string): string {
  return address.replace(/#.*$/s, '')
}
