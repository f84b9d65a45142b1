import type { PowerSyncBackendConnector } from '@powersync/common'
import type { Network } from './network'
import { type SyncToken, SyncTokenError, type SyncTokens, TOKEN_WRONG_PERSON } from './syncTokens'

type ConnectorOptions = {
  /** With a time limit. */
  tokens: SyncTokens
  /** Fires when this connection is over; nobody hears of its failures any more. */
  signal: AbortSignal
  /** The account that the library belongs to. */
  expectUser: () => string | null
  /** Null after a good token, else what went wrong. */
  onTokenResult: (failure: unknown) => void
  onToken?: (token: SyncToken) => void
  uploader: { uploadMain(): Promise<void> }
  bulk: { kick(): void }
  network: Pick<Network, 'isOnline'>
}

/** What the sync engine asks of the app: credentials, and the upload of its queue. */
export function createConnector(options: ConnectorOptions) {
  const { tokens, signal, expectUser, onTokenResult, onToken, uploader, bulk, network } = options
  return {
    async fetchCredentials() {
      try {
        const token = await tokens.fetchToken(signal)
        if (token.userId !== expectUser()) {
          const message =
            'This sign-in is for someone other than the person this copy of the library belongs to.'
          throw new SyncTokenError(message, 403, TOKEN_WRONG_PERSON)
        }
        onTokenResult(null)
        onToken?.(token)
        const { endpoint, expiresAt } = token
        return { endpoint, token: token.token, expiresAt: new Date(expiresAt) }
      } catch (failure) {
        if (!signal.aborted) onTokenResult(failure)
        throw failure
      }
    },

    async uploadData() {
      // After a vain try nobody knows what the server got, and nothing could simply be taken back.
      if (!network.isOnline()) throw new Error('There is no network.')
      await uploader.uploadMain()
      bulk.kick()
    },
  } satisfies PowerSyncBackendConnector
}
