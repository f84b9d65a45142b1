import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { timestampSchema } from './timestamp'

export const deviceTokenPlatformSchema = z.enum(['ios', 'android'])

/** A device token lets the share sheet save while the app is closed. */
export const createDeviceTokenRequestSchema = z.object({
  platform: deviceTokenPlatformSchema,
  label: z.string().min(1).max(100).optional(),
})

export const deviceTokenSchema = z.object({
  id: idSchema,
  label: z.string().nullable(),
  platform: z.string(),
  createdAt: timestampSchema,
  lastUsedAt: timestampSchema.nullable(),
  revokedAt: timestampSchema.nullable(),
  expiresAt: timestampSchema,
})

export type DeviceToken = z.infer<typeof deviceTokenSchema>

/** The only answer that holds the token itself. */
export const createDeviceTokenResponseSchema = z.object({
  token: z.string().min(1),
  deviceToken: deviceTokenSchema,
})

export const listDeviceTokensResponseSchema = z.object({ deviceTokens: z.array(deviceTokenSchema) })

export const revokeDeviceTokensResponseSchema = z.object({ revoked: z.int().nonnegative() })

/** How every device token begins, so that a stored text can be told from other secrets. */
export const DEVICE_TOKEN_PLAINTEXT_PREFIX = 'fndl_v1.'
