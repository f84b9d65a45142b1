import { z } from 'zod'

/** The server's word that this build may no longer be used. */
const retiredAnswer = z.object({ error: z.literal('identity_not_linked') })

const listeners = new Set<() => void>()
let isRetired = false

export function isIdentityNotLinkedResponse(status: number, body: unknown): boolean {
  return status === 403 && retiredAnswer.safeParse(body).success
}

/** For good, until the app starts again. */
export function markBuildRetired(): void {
  if (isRetired) return
  isRetired = true
  for (const listener of [...listeners]) listener()
}

export function getRetiredBuildSnapshot(): boolean {
  return isRetired
}

export function subscribeRetiredBuild(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
