import { cutToBytes } from '../values/cutToBytes'

/** macOS and iOS allow longer file names than Android, which can't save such a file. */
const MAX_BYTES = 255

/** Changes a name so that every system allows it: replaces forbidden characters, and cuts off what is too long. */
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
