import { cutText } from '@fendles/core/values/cutText'

/** What no file system or archive program takes in a name, or takes for a way out of its folder. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: some texts hold them
const NOT_IN_NAMES = /[\u0000-\u001f\u007f<>:"/\\|?*]+/g
const EXTENSION = /\.[a-z0-9]{1,10}$/i
/** Windows keeps these for devices, whatever comes after a dot. */
const OF_DEVICES = /^(?:con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i
/** In bytes, of which letters of many languages take three. Most systems end at 255. */
const MAX_NAME_BYTES = 200

/** In characters. Nobody reads more in a list of files, and folders stand before it in a path. */
export const READABLE_NAME = 70

/** A name that every system can store a file under. `maxLength` counts characters. */
export function fileName(text: string, maxLength = MAX_NAME_BYTES): string {
  const clean = text
    .normalize()
    .replace(NOT_IN_NAMES, ' ')
    .replace(/\s+/g, ' ')
    .replace(/^[. ]+/, '')
    .trim()
  const { stem, extension } = partsOf(clean)
  const short = Buffer.from(cutText(stem, maxLength - extension.length))
    .subarray(0, MAX_NAME_BYTES)
    .toString()
    // What is left of a letter that was cut in two.
    .replace(/\uFFFD$/, '')
    .replace(/[. ]+$/, '')
  return `${short || 'File'}${extension}`.replace(OF_DEVICES, '_$&')
}

/** Numbers those that would lie on each other. */
export function uniqueNames(names: readonly string[]): string[] {
  return names.map(createUniqueNames())
}

/** For the names of one folder, one after the other. Upper and lower case are the same to some systems. */
export function createUniqueNames(): (name: string) => string {
  /** The last number that each taken name was tried with. */
  const taken = new Map<string, number>()
  return (name) => {
    const { stem, extension } = partsOf(name)
    let number = taken.get(name.toLowerCase()) ?? 1
    let unique = name
    while (taken.has(unique.toLowerCase())) {
      number += 1
      unique = `${stem} ${number}${extension}`
    }
    taken.set(name.toLowerCase(), number)
    if (unique !== name) taken.set(unique.toLowerCase(), 1)
    return unique
  }
}

function partsOf(name: string): { stem: string; extension: string } {
  const extension = EXTENSION.exec(name)?.[0] ?? ''
  return { stem: name.slice(0, name.length - extension.length), extension }
}
