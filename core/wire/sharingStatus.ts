import { z } from 'zod'

const SHARING_STATES = ['off', 'on', 'paused', 'update_required'] as const

export const sharingStatusSchema = z.object({
  state: z.enum(SHARING_STATES),
  /** Whether fendles can be shared too, not only notes. */
  fendles: z.boolean().optional(),
})

type SharingStatus = z.infer<typeof sharingStatusSchema>

export function readSharingStatus(value: unknown): SharingStatus | null {
  return sharingStatusSchema.safeParse(value).data ?? null
}

export const SHARING_WORDING = {
  updateToSeeSharedNotes: 'Update Fendles to see notes shared with you.',
  updateToSeeSharedFendles: 'Update Fendles to see fendles shared with you.',
  pausedForNow: 'Sharing is paused for now. Try again later.',
}

export function isSharingOn(status: SharingStatus | null | undefined): boolean {
  return status?.state === 'on'
}

export function canShareFendles(status: SharingStatus | null | undefined): boolean {
  return isSharingOn(status) && status?.fendles === true
}
