import type { ThingKind } from '@fendles/core/things/thingKinds'
import { router } from 'expo-router'

export function openAllNotes(): void {
  router.push('/notes')
}

export function openNotesOfKind(kind: ThingKind): void {
  router.push({ pathname: '/kind/[kind]', params: { kind } })
}

export function openArchive(): void {
  router.push('/archive')
}

export function openUnfiledNotes(): void {
  router.push('/unfiled')
}
