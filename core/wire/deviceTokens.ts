import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { timestampSchema } from './timestamp'

const deviceTokenPlatformSchema = z.enum(['ios', 'android'])

/** Device tokens let the share sheet save notes while the app is closed. */
export const createDeviceTokenRequestSchema = z.object({
  platform: deviceTokenPlatformSchema,
  label: z.string().min(1).max(100).optional(),
})

const deviceTokenSchema = z.object({
  id: idSchema,
  label: z.string().nullable(),
  platform: z.string(),
  createdAt: timestampSchema,
  lastUsedAt: timestampSchema.nullable(),
  revokedAt: timestampSchema.nullable(),
  expiresAt: timestampSchema,
})

export type DeviceToken = z.infer<typeof deviceTokenSchema>

/** The only response that contains the token itself. */
export const createDeviceTokenResponseSchema = z.object({
  token: z.string().min(1),
  deviceToken: deviceTokenSchema,
})

export const listDeviceTokensResponseSchema = z.object({ deviceTokens: z.array(deviceTokenSchema) })

export const revokeDeviceTokensResponseSchema = z.object({ revoked: z.int().nonnegative() })

/** The prefix of every device token, so that it can be recognized among other secrets. */
export const DEVICE_TOKEN_PLAINTEXT_PREFIX = 'fndl_v1.'
