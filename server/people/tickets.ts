import { sha256Hex } from '@fendles/core/ids/digests'
import type { PersonId } from '@fendles/core/ids/recordId'
import { newSecret } from './secrets'

type Ticket = {
  personId: PersonId
  lifeMs: number
  /** The hash of a `verifier` that only the requesting app knows. Without the verifier, an intercepted ticket is useless. */
  challenge?: string
}

export type Tickets = ReturnType<typeof createTickets>

/** Secrets that sign a person in once. They are passed in URLs and are lost when the server stops. */
export function createTickets() {
  const open = new Map<string, Ticket & { expiresAt: number }>()
  return {
    make(ticket: Ticket): string {
      const now = Date.now()
      for (const [secret, { expiresAt }] of open) if (expiresAt < now) open.delete(secret)
      const secret = newSecret()
      open.set(secret, { ...ticket, expiresAt: now + ticket.lifeMs })
      return secret
    },
    use(secret: string, verifier = ''): string | null {
      const ticket = open.get(secret)
      open.delete(secret)
      if (!ticket || ticket.expiresAt < Date.now()) return null
      const isHolder = !ticket.challenge || ticket.challenge === sha256Hex(verifier)
      return isHolder ? ticket.personId : null
    },
  }
}
