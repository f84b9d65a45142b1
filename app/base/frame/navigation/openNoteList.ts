import { openPage } from './openPage'

export function openAllNotes(): void {
  openPage('/notes')
}

export function openArchive(): void {
  openPage('/archive')
}

export function openUnfiledNotes(): void {
  openPage('/unfiled')
}
