import { displayTitleOf, type TitledNote } from '@fendles/core/links/displayTitle'
import { shortenText } from '@fendles/core/values/shortenText'
import { fileName, READABLE_NAME } from './fileNames'

/** What a note is called as a file: by its title, else as the app calls it. */
export function noteFileName(note: TitledNote): string {
  const name = note.title?.trim() || displayTitleOf(note)
  return pageFileName(name.replace(/^https?:\/\/(?:www\.)?/, ''))
}

export function pageFileName(title: string): string {
  return `${fileName(shortenText(title, READABLE_NAME))}.md`
}
