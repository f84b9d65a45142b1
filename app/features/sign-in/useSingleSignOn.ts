import type { SsoProvider } from '@fendles/core/wire/signIn'
import { useLocalSearchParams } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { authService } from '../../base/account/authService'
import { finishSingleSignOn, openSingleSignOn, type SignOn } from '../../base/account/singleSignOn'
import { dropFromAddress } from '../../base/frame/navigation/dropFromAddress'
import { useSignInFlow } from './signInFlow'
import { useFormAction } from './useFormAction'

export function useSingleSignOn() {
  // Browsers return from the provider's page with a ticket in the URL.
  const { ticket } = useLocalSearchParams<{ ticket?: string }>()
  const { proceed } = useSignInFlow()
  const { busy, error, run } = useFormAction<SsoProvider | 'return'>()

  async function finish(signOn: SignOn | null): Promise<void> {
    if (signOn)
      await proceed(await authService.redeemTicket(signOn.ticket, signOn.verifier), 'sign-in')
  }

  const takeTicket = useEffectEvent((returned: string) => {
    dropFromAddress('ticket')
    run('return', () => finish(finishSingleSignOn(returned)))
  })
  useEffect(() => {
    if (ticket !== undefined) takeTicket(ticket)
  }, [ticket])

  const signOn = (provider: SsoProvider) =>
    run(provider, async () => finish(await openSingleSignOn(provider)))
  return { busy, error, signOn }
}
