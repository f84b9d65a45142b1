import { plainText } from '../note-text/plainText'
import { quoteText, Sql } from '../schema/sql'

export const FILE_LINK = 'fendles://attachment/'

export function fileLink(id: string): string {
  return FILE_LINK + encodeURIComponent(id)
}

export function linkedFileId(address: string): string | null {
  const encodedId = address.startsWith(FILE_LINK) ? address.slice(FILE_LINK.length) : ''
  if (!/^[^/?#]+$/.test(encodedId)) return null
  try {
    return decodeURIComponent(encodedId)
  } catch {
    return null
  }
}

export function hasFile(text: string, id: string): boolean {
  return text.includes(fileLink(id))
}

export const hasFileSql = (text: Sql, id: Sql) =>
  Sql`instr(${text}, ${quoteText(FILE_LINK)} || ${id}) > 0`

type LinkedFile = {
  id: string | null
  isPicture: boolean
  /** A picture's caption, or the text of a link. */
  caption: string
  rawText: string
}

/**
 * Matches all text in brackets, but captures the address only if it is a link to a file. Matching
 * only such links would be slow, because every open bracket would start a new search.
 */
const IN_BRACKETS =
  /\\.|(!?)\[((?:[^[\]\\!]|!(?!\[)|\\.|\[(?:[^[\]\\]|\\.)*\](?!\())*)(?:\](?:\(<?(fendles:\/\/attachment\/[^\s)>]{1,200})>?(?:[ \t]+"[^"]*")?\))?)?/g

export function replaceFiles(text: string, replace: (file: LinkedFile) => string): string {
  return text.replace(IN_BRACKETS, (rawText, bang: string, caption: string, address?: string) =>
    address === undefined
      ? rawText
      : replace({
          id: linkedFileId(address),
          isPicture: bang !== '',
          caption: plainText(caption),
          rawText,
        }),
  )
}

/** Replaces files with their captions, for places where files can't be shown or opened. */
export function withFileNames(text: string): string {
  return replaceFiles(
    text,
    ({ caption, isPicture }) => `[${caption || (isPicture ? 'Picture' : 'File')}]`,
  )
}

/** Also removes the file's line if nothing else was on it. */
export function withoutFile(text: string, id: string): string {
  if (!hasFile(text, id)) return text
  const link = fileLink(id)
  const lines = text.split('\n').flatMap((line) => {
    if (!line.includes(link)) return [line]
    const rest = replaceFiles(line, (file) => (file.id === id ? '' : file.rawText))
    return rest.trim() === '' ? [] : [rest]
  })
  return lines.join('\n')
}
