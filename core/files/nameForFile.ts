import { cutToBytes } from '../values/cutToBytes'

/** macOS and iOS allow longer file names than Android, which can't save such a file. */
const MAX_BYTES = 255

/** Removes characters that are not allowed in file names on some system. */
export function nameForFile(name: string): string {
  // Android can't find files with square brackets in their name.
  const plain = name
    .replace(/[/\\:*?"<>|]/g, ' ')
    .replaceAll('[', '(')
    .replaceAll(']', ')')
  const ending = /\.\w{1,10}$/.exec(plain)?.[0] ?? ''
  const stem = plain.slice(0, plain.length - ending.length)
  return cutToBytes(stem, MAX_BYTES - ending.length) + ending
}
