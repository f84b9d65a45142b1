import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { runWriteIn } from '@fendles/client/writes/runWrite'
import { useEffect } from 'react'
import { useClient } from '../base/library/useClient'
import { HomeScreen } from '../features/home/HomeScreen'

export type ConsoleTools = ReturnType<typeof toolsFor>

/** The home screen, with access to the open library from the browser's console and from benchmarks. */
export function ConsolePage() {
  const client = useClient()
  useEffect(() => void Object.assign(globalThis, { fendles: toolsFor(client) }), [client])
  return <HomeScreen />
}

function toolsFor(client: ReturnType<typeof useClient>) {
  return { client, makeNote, runWriteIn }
}
