import type { CodeSent, SignInAnswer } from '@fendles/core/wire/signIn'
import { createContext, type ReactNode, useContext, useState } from 'react'
import { auth } from '../../base/account/auth'
import { authService } from '../../base/account/authService'
import { openPage } from '../../base/frame/navigation/openPage'

type CodePurpose = 'sign-in' | 'sign-up' | 'reset'

export type CodeRequest = {
  purpose: CodePurpose
  attemptId: string
  /** Tells the person where to find the code. Contains the code itself if the app runs on the server's machine. */
  sent: CodeSent
}

type SignInFlow = {
  email: string
  setEmail(email: string): void
  /** The request for the code that the person still has to enter. Null before there is one. */
  request: CodeRequest | null
  /** Signs in if the server's answer is complete, otherwise asks for the code. */
  proceed(answer: SignInAnswer, purpose: CodePurpose): Promise<void>
  sendCodeAgain(): Promise<void>
}

const Flow = createContext<SignInFlow | null>(null)

export function useSignInFlow(): SignInFlow {
  const flow = useContext(Flow)
  if (flow) return flow
  throw new Error('The sign-in screens need a SignInFlowProvider around them.')
}

/** Shares data between the steps of signing in. Kept in memory, so that none of it appears in a URL. */
export function SignInFlowProvider({ children }: { children: ReactNode }) {
  const [email, setEmail] = useState('')
  const [request, setRequest] = useState<CodeRequest | null>(null)

  async function proceed(answer: SignInAnswer, purpose: CodePurpose): Promise<void> {
    if (answer.status === 'complete') return auth.signIn(answer)
    const { attemptId } = answer
    setRequest({ purpose, attemptId, sent: await authService.sendCode(attemptId) })
    openPage('/sign-in/code')
  }

  async function sendCodeAgain(): Promise<void> {
    if (request) setRequest({ ...request, sent: await authService.sendCode(request.attemptId) })
  }

  return <Flow value={{ email, setEmail, request, proceed, sendCodeAgain }}>{children}</Flow>
}
