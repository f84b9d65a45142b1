import { useEffect, useState } from 'react'
import { openEditorPage } from './openEditorPage'

/** On a first visit a browser keeps nothing yet, and a phone may be full. */
const RETRY_MS = 2000

let page: Promise<string> | undefined

/** Gives the address of the editor page. */
export function loadEditorPage(): Promise<string> {
  page ??= openUntilThere()
  return page
}

async function openUntilThere(): Promise<string> {
  const address = await openEditorPage().catch(() => null)
  if (address !== null) return address
  await new Promise((resolve) => setTimeout(resolve, RETRY_MS))
  return openUntilThere()
}

/** Null until it is loaded. */
export function usePageAddress(): string | null {
  const [address, setAddress] = useState<string | null>(null)
  useEffect(() => void loadEditorPage().then(setAddress), [])
  return address
}
