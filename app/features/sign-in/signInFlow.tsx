import type { CodeSent, SignInAnswer } from '@fendles/core/wire/signIn'
import { createContext, type ReactNode, useContext, useState } from 'react'
import { auth } from '../../base/account/auth'
import { authService } from '../../base/account/authService'
import { openPage } from '../../base/frame/navigation/openPage'

type CodePurpose = 'sign-in' | 'sign-up' | 'reset'

export type CodeRequest = {
  purpose: CodePurpose
  attemptId: string
  /** Tells the person where to find the code. While trying the sample library, it may contain the code itself. */
  sent: CodeSent
}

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

/** Keeps the email address and the code request in memory, so that they don't appear in a URL. */
export function SignInFlowProvider({ children }: { children: ReactNode }) {
  const [email, setEmail] = useState('')
  const [request, setRequest] = useState<CodeRequest | null>(null)

  async function proceed(answer: SignInAnswer, purpose: CodePurpose): Promise<void> {
    if (answer.status === 'complete') return auth.signIn(answer)
    const { attemptId } = answer
    setRequest({ purpose, attemptId, sent: await sendCode(attemptId) })
    openPage('/sign-in/code')
  }

  async function sendCodeAgain(): Promise<void> {
    if (request) setRequest({ ...request, sent: await sendCode(request.attemptId) })
  }

  return <Flow value={{ email, setEmail, request, proceed, sendCodeAgain }}>{children}</Flow>
}

const sendCode = async (attemptId: string) =>
  authService.sendCode({ attemptId, knownDevice: await auth.knownDevice() })
