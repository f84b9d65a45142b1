import { plainText } from '../note-text/plainText'

/** Where the links to files begin. */
export const FILE_LINK = 'fendles://attachment/'

/** What stands in a note's words for one of its files. */
export function fileLink(id: string): string {
  return FILE_LINK + encodeURIComponent(id)
}

/** The file that an address in a note's words stands for; null for any other address. */
export function linkedFileId(address: string): string | null {
  const written = address.startsWith(FILE_LINK) ? address.slice(FILE_LINK.length) : ''
  if (!/^[^/?#]+$/.test(written)) return null
  try {
    return decodeURIComponent(written)
  } catch {
    return null
  }
}

/** Whether a file stands among the words. */
export function hasFile(words: string, id: string): boolean {
  return words.includes(fileLink(id))
}

type StandingFile = {
  id: string | null
  isPicture: boolean
  /** A picture's caption, or the name that a link shows. */
  caption: string
  /** All of it. */
  written: string
}

const STANDING_FILE =
  /(!?)\[((?:[^\]\\]|\\.)*)\]\(<?(fendles:\/\/attachment\/[^\s)>]+)>?(?:[ \t]+"[^"]*")?\)/g

/** The words with something else in the place of their files. */
export function replaceFiles(words: string, replace: (file: StandingFile) => string): string {
  return words.replace(STANDING_FILE, (written, sign: string, caption: string, address: string) =>
    replace({
      id: linkedFileId(address),
      isPicture: sign !== '',
      caption: plainText(caption),
      written,
    }),
  )
}

/** The words as they stand where nobody can see or open their files, as on paper. */
export function withFileNames(words: string): string {
  return replaceFiles(
    words,
    ({ caption, isPicture }) => `[${caption || (isPicture ? 'Picture' : 'File')}]`,
  )
}

/** The words without a file, and without the line that held nothing else. */
export function withoutFile(words: string, id: string): string {
  const lines = words.split('\n').flatMap((line) => {
    if (!hasFile(line, id)) return [line]
    const rest = replaceFiles(line, (file) => (file.id === id ? '' : file.written))
    return rest.trim() === '' ? [] : [rest]
  })
  return lines.join('\n')
}
