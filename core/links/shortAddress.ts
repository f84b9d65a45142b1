import { withoutTrailing } from '../values/withoutTrailing'

/** "cinema.example/tickets": an address without "https://" and "www.". */
export function shortAddress(url: string): string {
  return withoutTrailing(url.trim().replace(/^https?:\/\/(?:www\.)?/i, ''), '/')
}
