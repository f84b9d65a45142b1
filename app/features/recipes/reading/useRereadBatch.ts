import { syncFully } from '@fendles/app/base/library/syncFully'
import { useClient } from '@fendles/app/base/library/useClient'
import { waitForSync } from '@fendles/app/base/library/waitForSync'
import { whyNotSynced } from '@fendles/app/base/library/whyNotSynced'
import { aiConsentInCache } from '@fendles/app/base/person/aiConsent'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import { type BatchEnd, runRereadBatch } from '@fendles/core/recipes/service/rereadAll'
import { useEffect, useRef, useState } from 'react'

/** Asks the server to read the sources of saved recipes, one after another. */
export function useRereadBatch() {
  const client = useClient()
  const [isRunning, setRunning] = useState(false)
  const [end, setEnd] = useState<BatchEnd | null>(null)
  /** Why the last batch couldn't start. Null if it did. */
  const [message, setMessage] = useState<string | null>(null)
  const isStopped = useRef(false)
  const stop = () => {
    isStopped.current = true
  }
  useEffect(
    () => () => {
      isStopped.current = true
    },
    [],
  )

  async function run({ onlyFailed }: { onlyFailed: boolean }): Promise<void> {
    if (isRunning) return
    isStopped.current = false
    setRunning(true)
    setEnd(null)
    setMessage(null)
    const { kind } = await syncFully(client)
    if (kind === 'updated') {
      setEnd(
        await runRereadBatch({
          network: openRecipeNetwork(client),
          stopRequested: () => isStopped.current,
          aiOff: () => aiConsentInCache() === 'off',
          onlyFailed,
          waitForNews: (timeoutMs) => waitForSync(client, timeoutMs),
        }),
      )
    } else {
      setMessage(whyNotSynced(kind))
    }
    setRunning(false)
  }
  return { isRunning, end, message, run, stop }
}
