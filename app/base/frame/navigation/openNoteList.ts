import type { FendleId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { router } from 'expo-router'

export function openAllNotes(): void {
  router.push('/notes')
}

/** Narrowed to a fendle, if one is given. */
export function openNotesOfKind(kind: ThingKind, fendleId?: FendleId): void {
  router.push({ pathname: '/kind/[kind]', params: { kind, ...(fendleId && { fendle: fendleId }) } })
}

export function openArchive(): void {
  router.push('/archive')
}

export function openUnfiledNotes(): void {
  router.push('/unfiled')
}
