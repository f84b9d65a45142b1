import type { Presence } from '@fendles/core/sharing/describePresence'
import type { createObservableValue } from '@fendles/core/values/createObservableValue'
import type { ShareTarget } from '@fendles/core/wire/sharing'

export type NamedShareTarget = {
  target: ShareTarget
  /** The note's displayed title or the fendle's name. */
  name: string
}

/** The other devices on which a note is open. */
export type PresenceNow = Pick<
  ReturnType<typeof createObservableValue<readonly Presence[]>>,
  'get' | 'subscribe'
>

export type SharingSheet = NamedShareTarget &
  ({ kind: 'share' } | { kind: 'people'; presence?: PresenceNow })

type OpenSheet = (sheet: SharingSheet) => void

let openSheet: OpenSheet | null = null

export function openShareWindow(shared: NamedShareTarget): void {
  openSheet?.({ ...shared, kind: 'share' })
}

/** Opens the list of everybody with access to a note or fendle. */
export function openPeople(shared: NamedShareTarget & { presence?: PresenceNow }): void {
  openSheet?.({ ...shared, kind: 'people' })
}

/** Registers the component that shows the sheets. */
export function hostSharingSheets(open: OpenSheet): () => void {
  openSheet = open
  return () => {
    if (openSheet === open) openSheet = null
  }
}
