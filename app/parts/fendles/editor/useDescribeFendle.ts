import { ApiError } from '@fendles/app/base/api/ApiError'
import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { api } from '@fendles/app/base/api/api'
import { failureWording } from '@fendles/app/base/api/failureWording'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import type { FendleId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'

/** Asks the server to write a description based on the fendle's notes. It arrives through sync. */
export function useDescribeFendle(fendleId: FendleId) {
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const [isWorking, setWorking] = useState(false)

  async function describe(): Promise<void> {
    if (isAiOff) return tellAiOff()
    setWorking(true)
    try {
      // Send pending changes first: the request fails if the description changes while the server writes a new one.
      await client.send()
      await api.describeFendle(fendleId)
    } catch (error) {
      tellFailure(error)
    }
    setWorking(false)
  }

  function tellFailure(error: unknown): void {
    if (isAiConsentRequired(error)) {
      tellAiOff()
      return
    }
    // If the server has no language model, retrying doesn't help.
    const hasNoModel = error instanceof ApiError && error.status === 501
    const action = hasNoModel ? null : { label: ACTION.tryAgain, onPress: describe }
    showMessage({ kind: 'failure', text: failureWording(error, FAILED), action })
  }
  return { isWorking, describe }
}

const FAILED = {
  offline: 'Writing a description needs a connection',
  otherwise: failure({ verb: 'write', object: 'a description' }),
}
const tellAiOff = () => showAiOffMessage(aiOff.needs('Writing a description'))
