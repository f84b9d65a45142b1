import { replaceFiles } from '../files/fileLinks'
import { resolveDisplayTitle, type TitledNote } from '../note-titles/displayTitle'
import type { FoundFile } from '../wire/search'
import { SEPARATOR } from '../wording/typography'

/**
 * The title of a search result. A note without a title is named after its first line. If that line is a file, the
 * result is named after the file that contains the match instead.
 */
export function foundTitle(note: TitledNote, file: FoundFile | undefined): string {
  const { text, source } = resolveDisplayTitle(note)
  if (!file?.name) return text
  const isNamedByFile =
    source === 'content' && isOnlyFiles(note.content?.trimStart().split('\n')[0])
  return isNamedByFile || source === 'untitled' ? file.name : text
}

function isOnlyFiles(line = ''): boolean {
  return replaceFiles(line, () => '').trim() === ''
}

/** "script.pdf · Page 60". Leaves out a name that the title already shows. */
export function foundFileLabel({ name, page }: FoundFile, title: string): string {
  return [name !== title && name, page && `Page ${page}`].filter(Boolean).join(SEPARATOR)
}
