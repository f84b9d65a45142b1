import { displayTitleOf, type TitledNote } from '@fendles/core/note-titles/displayTitle'
import { shortenText } from '@fendles/core/values/shortenText'
import { fileName, MAX_READABLE_LENGTH } from './fileNames'

export function noteFileName(note: TitledNote): string {
  const name = note.title?.trim() || displayTitleOf(note)
  return pageFileName(name.replace(/^https?:\/\/(?:www\.)?/, ''))
}

export function pageFileName(title: string): string {
  return `${fileName(shortenText(title, MAX_READABLE_LENGTH))}.md`
}
