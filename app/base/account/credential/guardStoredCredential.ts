type Ports = {
  getStoredInstance(): Promise<string | null>
  setStoredInstance(instance: string): Promise<void>
  clearCredential(): Promise<void>
}

/** A sign-in is good for one server only. Built for another one, the app forgets it. */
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
