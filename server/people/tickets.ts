import { sha256Hex } from '@fendles/core/ids/digests'
import type { PersonId } from '@fendles/core/ids/recordId'
import { newSecret } from './secrets'

type Ticket = {
  personId: PersonId
  lifeMs: number
  /** The hash of a secret that only the app which asked knows: others can't use what they see. */
  challenge?: string
}

export type Tickets = ReturnType<typeof createTickets>

/** Secrets that sign a person in once. They stand in addresses, and end with this process. */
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
    /** The id of the person whom the ticket signs in, or null. */
    use(secret: string, verifier = ''): string | null {
      const ticket = open.get(secret)
      open.delete(secret)
      if (!ticket || ticket.expiresAt < Date.now()) return null
      const isHolder = !ticket.challenge || ticket.challenge === sha256Hex(verifier)
      return isHolder ? ticket.personId : null
    },
  }
}
