import { router } from 'expo-router'

export function openAllNotes(): void {
  router.push('/notes')
}

export function openArchive(): void {
  router.push('/archive')
}

export function openUnfiledNotes(): void {
  router.push('/unfiled')
}
