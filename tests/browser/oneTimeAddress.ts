import type { PersonId } from '@fendles/core/ids/recordId'
import type { TestServer } from '../../server/testServer'

/** An address that signs the person in. If somebody else is signed in, the app asks first. */
export function oneTimeAddress({ context, url }: TestServer, personId: PersonId): string {
  // Valid for longer than usual, because the app can take a while on a busy machine.
  const ticket = context.tickets.make({ personId, lifeMs: 600_000 })
  return `${url}/dev-sign-in?ticket=${ticket}`
}
