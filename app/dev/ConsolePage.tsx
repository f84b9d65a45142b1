import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { runWriteIn } from '@fendles/client/writes/runWrite'
import { useEffect } from 'react'
import { useClient } from '../base/library/useClient'
import { HomeScreen } from '../features/home/HomeScreen'

/** What the browser's console finds as `fendles`. */
export type ConsoleTools = ReturnType<typeof toolsFor>

/** Home, with the open library in reach of the browser's console and of benchmarks. */
export function ConsolePage() {
  const client = useClient()
  useEffect(() => void Object.assign(globalThis, { fendles: toolsFor(client) }), [client])
  return <HomeScreen />
}

function toolsFor(client: ReturnType<typeof useClient>) {
  return { client, makeNote, runWriteIn }
}
