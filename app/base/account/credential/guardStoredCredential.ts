type Ports = {
  getStoredServer(): Promise<string | null>
  setStoredServer(server: string): Promise<void>
  clearCredential(): Promise<void>
}

/** Removes a sign-in that belongs to another server, for example after the app was built for a new address. */
export async function guardStoredCredential(
  server: string,
  { getStoredServer, setStoredServer, clearCredential }: Ports,
): Promise<'unchanged' | 'first-run' | 'cleared'> {
  const stored = await getStoredServer()
  if (stored === server) return 'unchanged'
  if (stored !== null) await clearCredential()
  await setStoredServer(server)
  return stored === null ? 'first-run' : 'cleared'
}
