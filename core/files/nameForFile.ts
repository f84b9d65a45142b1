import { cutToBytes } from '../values/cutToBytes'

/** Android can't save files with longer names. macOS and iOS can. */
const MAX_BYTES = 255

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
