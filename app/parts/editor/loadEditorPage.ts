import { useEffect, useState } from 'react'
import { getEditorPageAddress } from './getEditorPageAddress'

/** Loading can fail on the first visit in a browser, or if the phone's storage is full. */
const RETRY_MS = 2000

let pageAddress: Promise<string> | undefined

export function loadEditorPage(): Promise<string> {
  pageAddress ??= openWithRetries()
  return pageAddress
}

async function openWithRetries(): Promise<string> {
  const address = await getEditorPageAddress().catch(() => null)
  if (address !== null) return address
  await new Promise((resolve) => setTimeout(resolve, RETRY_MS))
  return openWithRetries()
}

export function usePageAddress(): string | null {
  const [address, setAddress] = useState<string | null>(null)
  useEffect(() => void loadEditorPage().then(setAddress), [])
  return address
}
