import type { CodeSent } from '@fendles/core/wire/signIn'

export type CodePurpose = 'sign-in' | 'sign-up' | 'reset'

export type CodeRequest = {
  email: string
  purpose: CodePurpose
  attemptId: string
  /** Tells the person where to find the code. While trying the sample library, it may contain the code itself. */
  sent: CodeSent
}

/** The request for the code that the person is waiting for. Only browsers have to store it, because they may reload. */
export const codeRequest = {
  read: (): CodeRequest | null => null,
  hold(_request: CodeRequest): void {},
  forget(): void {},
}
