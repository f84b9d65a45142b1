import { plainText } from '../note-text/plainText'
import { quoteText, Sql } from '../schema/sql'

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

/** The same in SQL. */
export const hasFileSql = (words: Sql, id: Sql) =>
  Sql`instr(${words}, ${quoteText(FILE_LINK)} || ${id}) > 0`

type StandingFile = {
  id: string | null
  isPicture: boolean
  /** A picture's caption, or the name that a link shows. */
  caption: string
  /** All of it. */
  written: string
}

/**
 * Takes in what stands in brackets without a file too, or each of many brackets would be tried to the
 * end. One that nobody closed is no part of what follows it, and an escaped one is a mere sign.
 */
const IN_BRACKETS =
  /\\.|(!?)\[((?:[^[\]\\!]|!(?!\[)|\\.|\[(?:[^[\]\\]|\\.)*\](?!\())*)(?:\](?:\(<?(fendles:\/\/attachment\/[^\s)>]{1,200})>?(?:[ \t]+"[^"]*")?\))?)?/g

/** The words with something else in the place of their files. */
export function replaceFiles(words: string, replace: (file: StandingFile) => string): string {
  return words.replace(IN_BRACKETS, (written, sign: string, caption: string, address?: string) =>
    address === undefined
      ? written
      : replace({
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
  if (!hasFile(words, id)) return words
  const link = fileLink(id)
  const lines = words.split('\n').flatMap((line) => {
    if (!line.includes(link)) return [line]
    const rest = replaceFiles(line, (file) => (file.id === id ? '' : file.written))
    return rest.trim() === '' ? [] : [rest]
  })
  return lines.join('\n')
}
