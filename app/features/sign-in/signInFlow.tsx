import type { SignInAnswer } from '@fendles/core/wire/signIn'
import { createContext, type ReactNode, useContext, useState } from 'react'
import { auth } from '../../base/account/auth'
import { authService } from '../../base/account/authService'
import { openPage } from '../../base/frame/navigation/openPage'
import { type CodePurpose, type CodeRequest, codeRequest } from './codeRequest'

type SignInFlow = {
  email: string
  setEmail(email: string): void
  /** Null until a code has been requested. */
  request: CodeRequest | null
  proceed(answer: SignInAnswer, purpose: CodePurpose): Promise<void>
  sendCodeAgain(): Promise<void>
}

const Flow = createContext<SignInFlow | null>(null)

export function useSignInFlow(): SignInFlow {
  const flow = useContext(Flow)
  if (flow) return flow
  throw new Error('The sign-in screens need a SignInFlowProvider around them.')
}

/** The email address and the code request aren't in a URL, because others may see it. */
export function SignInFlowProvider({ children }: { children: ReactNode }) {
  const [started] = useState(codeRequest.read)
  const [email, setEmail] = useState(started?.email ?? '')
  const [request, setRequest] = useState<CodeRequest | null>(started)

  async function requestCode(next: Omit<CodeRequest, 'sent'>): Promise<void> {
    const requested = { ...next, sent: await sendCode(next.attemptId) }
    setRequest(requested)
    codeRequest.hold(requested)
  }

  async function proceed(answer: SignInAnswer, purpose: CodePurpose): Promise<void> {
    if (answer.status === 'complete') {
      codeRequest.forget()
      return auth.signIn(answer)
    }
    await requestCode({ email, purpose, attemptId: answer.attemptId })
    openPage('/sign-in/code')
  }

  async function sendCodeAgain(): Promise<void> {
    if (request) await requestCode(request)
  }

  return <Flow value={{ email, setEmail, request, proceed, sendCodeAgain }}>{children}</Flow>
}

const sendCode = async (attemptId: string) =>
  authService.sendCode({ attemptId, knownDevice: await auth.knownDevice() })
