import { paths } from '@fendles/core/wire/paths'
import {
  codeSentSchema,
  type SignInAnswer,
  sessionTokenSchema,
  signInAnswerSchema,
} from '@fendles/core/wire/signIn'
import { z } from 'zod'
import { ApiError } from '../api/ApiError'
import { request } from '../api/request'

/** `knownDevice` is a token from an earlier sign-in here. It exempts the device from delays caused by other people. */
type SignInRequest = { emailAddress: string; password: string; knownDevice?: string }
type CodeCheck = { attemptId: string; code: string; newPassword?: string }

const END_SESSION_TIMEOUT_MS = 10_000

/** If a request is refused, the `body` of the thrown `ApiError` says why. */
export const authService = {
  signUp: (who: { emailAddress: string; password: string }) => signIn(paths.auth.signUp, who),
  signIn: (who: SignInRequest) => signIn(paths.auth.signIn, who),
  resetPassword: (emailAddress: string) => signIn(paths.auth.passwordReset, { emailAddress }),
  checkCode: (check: CodeCheck) => signIn(paths.auth.checkCode, check),
  /** Tickets come from a sign-in with Google or Apple, or, without a `verifier`, from a one-time link. */
  redeemTicket: (ticket: string, verifier?: string) =>
    signIn(paths.auth.ticket, { ticket, verifier }),
  /** Any earlier code becomes invalid. */
  sendCode: (request: { attemptId: string; knownDevice?: string }) =>
    ask(paths.auth.sendCode, codeSentSchema, request),
  token: (session: string) => ask(paths.auth.token, sessionTokenSchema, { session }),
  signOut: (session: string) =>
    ask(paths.auth.signOut, z.object({}), { session }, END_SESSION_TIMEOUT_MS),
  /** Checks the connection: throws only if the server doesn't respond. */
  async reach(session: string): Promise<void> {
    try {
      await ask(paths.auth.token, z.unknown(), { session }, END_SESSION_TIMEOUT_MS)
    } catch (error) {
      if (!(error instanceof ApiError) || error.kind === 'network') throw error
    }
  },
}

export type AuthService = typeof authService

function signIn(path: string, body: object): Promise<SignInAnswer> {
  return ask(path, signInAnswerSchema, body)
}

function ask<Schema extends z.ZodType>(
  path: string,
  schema: Schema,
  body: object,
  timeoutMs?: number,
) {
  return request(path, schema, {
    method: 'POST',
    body: JSON.stringify(body),
    withoutToken: true,
    timeoutMs,
  })
}
