import { z } from 'zod'
import { idFrom, type PersonId } from '../ids/recordId'
import { EMAIL_ADDRESS_MAX_LENGTH } from '../limits/limits'

const PASSWORD_MAX_LENGTH = 1000

const addressSchema = z.string().max(EMAIL_ADDRESS_MAX_LENGTH)
const passwordSchema = z.string().max(PASSWORD_MAX_LENGTH)

export const signUpRequestSchema = z.object({
  emailAddress: addressSchema,
  password: passwordSchema,
})

/**
 * A token from an earlier sign-in on this device. It exempts the device from delays caused by other people's requests.
 */
const knownDeviceSchema = z.string().optional()

export const signInRequestSchema = signUpRequestSchema.extend({ knownDevice: knownDeviceSchema })

export const passwordResetRequestSchema = z.object({ emailAddress: addressSchema })

export const sendCodeRequestSchema = z.object({
  attemptId: z.string(),
  knownDevice: knownDeviceSchema,
})

export const codeSentSchema = z.object({
  /** Tells the person where to find the code. */
  message: z.string(),
  /**
   * Only sent for a new account on a server with the sample library, if the app runs on the same machine. Otherwise it
   * is null, and `message` tells the person to read the code in the server's terminal window.
   */
  code: z.string().nullable(),
})

export type CodeSent = z.infer<typeof codeSentSchema>

export const checkCodeRequestSchema = z.object({
  attemptId: z.string(),
  code: z.string().max(20),
  newPassword: passwordSchema.optional(),
})

export const ticketRequestSchema = z.object({
  ticket: z.string(),
  /** The secret whose hash was sent to the single sign-on page. */
  verifier: z.string().optional(),
})

export const signedInPersonSchema = z.object({
  /** Not the id of the person's library, which is in the sync token. */
  id: z
    .string()
    .min(1)
    .transform(idFrom<PersonId>),
  emailAddress: z.string(),
  fullName: z.string().nullable(),
})

export type SignedInPerson = z.infer<typeof signedInPersonSchema>

export const signInAnswerSchema = z.discriminatedUnion('status', [
  z.object({ status: z.literal('needs_code'), attemptId: z.string() }),
  z.object({
    status: z.literal('complete'),
    /** The secret that the device exchanges for access tokens until it signs out. */
    session: z.string().min(1),
    knownDevice: z.string(),
    person: signedInPersonSchema,
  }),
])

export type SignInAnswer = z.infer<typeof signInAnswerSchema>

/** Requests a token, or ends the session. */
export const sessionRequestSchema = z.object({ session: z.string() })

export const sessionTokenSchema = z.object({
  token: z.string().min(1),
  expiresAt: z.iso.datetime(),
})

/**
 * Returned if a code has already done its work, for example created the account, but the answer was lost. The person
 * can go on by signing in.
 */
export const SIGN_IN_NOW_CODE = 'account_created'

/** Returned instead of a token after the account was deleted. Signing in again won't help. */
export const ACCOUNT_DELETED_CODE = 'account_deleted'

export type SessionToken = z.infer<typeof sessionTokenSchema>

export const ssoProviderSchema = z.enum(['google', 'apple'])

export type SsoProvider = z.infer<typeof ssoProviderSchema>
