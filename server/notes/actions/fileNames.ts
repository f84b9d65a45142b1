import { extname } from 'node:path'

/** What no file system or archive program takes in a name, or takes for a way out of its folder. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: some texts hold them
const NOT_IN_NAMES = /[\u0000-\u001f\u007f<>:"/\\|?*]+/g
const EXTENSION = /\.[a-z0-9]{1,10}$/i
/** In bytes, of which letters of many languages take three. Most systems end at 255. */
const LONGEST = 200

/** A name that every system can store a file under. */
export function fileName(text: string): string {
  const clean = text
    .replace(NOT_IN_NAMES, ' ')
    .replace(/\s+/g, ' ')
    .replace(/^[. ]+/, '')
    .trim()
  const extension = EXTENSION.exec(clean)?.[0] ?? ''
  const stem = clean.slice(0, clean.length - extension.length)
  const short = Buffer.from(stem)
    .subarray(0, LONGEST)
    .toString()
    // What is left of a letter that was cut in two.
    .replace(/\uFFFD$/, '')
    .replace(/[. ]+$/, '')
  return `${short || 'File'}${extension}`
}

/** Numbers those that would lie on each other, also where upper and lower case are the same. */
export function uniqueNames(names: readonly string[]): string[] {
  const taken = new Set<string>()
  return names.map((name) => {
    const extension = extname(name)
    const stem = name.slice(0, name.length - extension.length)
    let unique = name
    for (let number = 2; taken.has(unique.toLowerCase()); number += 1) {
      unique = `${stem} ${number}${extension}`
    }
    taken.add(unique.toLowerCase())
    return unique
  })
}
