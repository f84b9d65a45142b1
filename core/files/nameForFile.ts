import { cutToBytes } from '../values/cutToBytes'

/** Macs and iPhones let names be longer than Androids, which can't save such a file. */
const MAX_BYTES = 255

/** A name as people gave it, without the signs that no file may have on one of their devices. */
export function nameForFile(name: string): string {
  // Androids find no file with square brackets in its name.
  const plain = name
    .replace(/[/\\:*?"<>|]/g, ' ')
    .replaceAll('[', '(')
    .replaceAll(']', ')')
  const ending = /\.\w{1,10}$/.exec(plain)?.[0] ?? ''
  const stem = plain.slice(0, plain.length - ending.length)
  return cutToBytes(stem, MAX_BYTES - ending.length) + ending
}
