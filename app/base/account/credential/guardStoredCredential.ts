type Ports = {
  getStoredInstance(): Promise<string | null>
  setStoredInstance(instance: string): Promise<void>
  clearCredential(): Promise<void>
}

/** Removes a sign-in that belongs to another server, for example after the app was built for a new address. */
export async function guardStoredCredential(
  instance: string,
  { getStoredInstance, setStoredInstance, clearCredential }: Ports,
): Promise<'unchanged' | 'first-run' | 'cleared'> {
  const stored = await getStoredInstance()
  if (stored === instance) return 'unchanged'
  if (stored !== null) await clearCredential()
  await setStoredInstance(instance)
  return stored === null ? 'first-run' : 'cleared'
}
