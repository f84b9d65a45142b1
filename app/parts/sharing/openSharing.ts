import type { Presence } from '@fendles/core/sharing/peopleHere'
import type { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import type { ShareTarget } from '@fendles/core/wire/sharing'

/** A note or a fendle, as the sheets about its people call it. */
export type SharedThing = {
  target: ShareTarget
  /** The note's shown title, or the fendle's name. */
  name: string
}

/** Who has a note open at this moment. */
export type PresenceNow = Pick<
  ReturnType<typeof createWatchedValue<readonly Presence[]>>,
  'get' | 'subscribe'
>

export type SharingSheet = SharedThing &
  ({ kind: 'share' } | { kind: 'people'; presence?: PresenceNow })

type OpenSheet = (sheet: SharingSheet) => void

let openSheet: OpenSheet | null = null

/** Shows who has one's own note or fendle, and invites people to it. */
export function openShareWindow(shared: SharedThing): void {
  openSheet?.({ ...shared, kind: 'share' })
}

/**
 * Shows who sees a note or fendle, whoever owns it. From here its owner gets to the share window,
 * and others can leave it.
 */
export function openPeople(shared: SharedThing & { presence?: PresenceNow }): void {
  openSheet?.({ ...shared, kind: 'people' })
}

/** Gives the way to stop. */
export function hostSharingSheets(open: OpenSheet): () => void {
  openSheet = open
  return () => {
    if (openSheet === open) openSheet = null
  }
}
