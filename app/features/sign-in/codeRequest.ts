import { parsedJson } from '@fendles/core/values/parsedJson'
import type { CodeSent } from '@fendles/core/wire/signIn'
import { phoneFacts } from '../../base/platform/device-storage/phoneFacts'

export type CodePurpose = 'sign-in' | 'sign-up' | 'reset'

export type CodeRequest = {
  email: string
  purpose: CodePurpose
  attemptId: string
  /** Tells the person where to find the code. While trying the sample library, it may contain the code itself. */
  sent: CodeSent
}

/**
 * The request for the code that the person is waiting for. Whoever runs the server may only send the code hours later,
 * and by then the app may have been closed.
 */
export const codeRequest = {
  read: () => parsedJson(phoneFacts.get('code_request')) as CodeRequest | null,
  hold: (request: CodeRequest) => phoneFacts.set('code_request', JSON.stringify(request)),
  forget: () => phoneFacts.remove('code_request'),
}
