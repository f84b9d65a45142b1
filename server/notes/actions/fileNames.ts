import { cutText } from '@fendles/core/values/cutText'
import { removeInvisible } from '../../links/removeInvisible'

/** Characters that file systems or archive programs refuse, or that could lead out of the folder. */
const NOT_IN_NAMES = /[<>:"/\\|?*]+/g
const EXTENSION = /\.[a-z0-9]{1,10}$/i
/** Names that Windows reserves for devices, with any extension. */
const OF_DEVICES = /^(?:con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i
/** In bytes, because letters of many languages take three. Most systems allow 255. */
const MAX_NAME_BYTES = 200

/** In characters. Longer names are hard to read in a list of files, and Windows limits the length of whole paths. */
export const MAX_READABLE_LENGTH = 70

/** Makes a valid file name. `maxLength` counts characters, `MAX_NAME_BYTES` counts bytes. */
export function fileName(text: string, maxLength = MAX_NAME_BYTES): string {
  const clean = removeInvisible(text.normalize().replace(NOT_IN_NAMES, ' ')).replace(/^[. ]+/, '')
  const { stem, extension } = partsOf(clean)
  const short = Buffer.from(cutText(stem, maxLength - extension.length))
    .subarray(0, MAX_NAME_BYTES)
    .toString()
    // The remains of a letter that was cut in the middle.
    .replace(/\uFFFD$/, '')
    .replace(/[. ]+$/, '')
  return `${short || 'File'}${extension}`.replace(OF_DEVICES, '_$&')
}

export function uniqueNames(names: readonly string[]): string[] {
  return names.map(createUniqueNames())
}

/** Call this once for each folder. Ignores upper and lower case, as some file systems do. */
export function createUniqueNames(): (name: string) => string {
  /** The last number that was tried for each name in use. */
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
