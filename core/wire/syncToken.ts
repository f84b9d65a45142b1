import { z } from 'zod'
import { type AccountId, idFrom } from '../ids/recordId'
import { timestampSchema } from './timestamp'

export const syncTokenResponseSchema = z.object({
  token: z.string().min(1),
  /** The address of the sync stream. */
  endpoint: z.url(),
  userId: z
    .string()
    .min(1)
    .transform(idFrom<AccountId>)
    .optional(),
  expiresAt: timestampSchema,
})

export type SyncTokenResponse = z.infer<typeof syncTokenResponseSchema>

/** The middle part of the token. A build without both marks gets no shared notes. */
export const syncTokenClaimsSchema = z.object({
  sub: z.string().min(1),
  sharing_build_ok: z.literal(1).optional().catch(undefined),
  fendles_build_ok: z.literal(1).optional().catch(undefined),
})

export type SyncTokenClaims = z.infer<typeof syncTokenClaimsSchema>

/** The `error` of a server that hands out no sync tokens. */
export const SYNC_OFF_CODE = 'sync_not_configured'
export const SIGNED_OUT_CODE = 'signed_out'
