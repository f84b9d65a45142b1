import { SERVER_ORIGIN } from '../../base/config/buildConfig'

/** Pictures of web pages are stored with the address that the server had at the time. It may have moved since. */
export function currentPictureUrl(url: string): string {
  return url.replace(/^.*(?=\/files\/pictures\/[\w-]+$)/, SERVER_ORIGIN)
}
