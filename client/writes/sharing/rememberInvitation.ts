import { open_invitations } from '@fendles/core/schema/sharingTables'
import type { Share } from '@fendles/core/wire/sharing'
import type { WriteContext } from '../runWrite'

/**
 * Saves an invitation that was sent from this device. It also arrives through sync, but the server would take notes that
 * are added to the fendle before that for notes that the invited person mustn't see.
 */
export async function rememberInvitation(
  { bulk, upsert }: WriteContext,
  { id, revision, state }: Share,
): Promise<void> {
  if (state === 'invited') await bulk(() => upsert(open_invitations, { id, revision }))
}
