import type { PersonId } from '@fendles/core/ids/recordId'
import type { TestServer } from '../../server/testServer'

/** Signs the person in where nobody is. */
export function oneTimeAddress({ context, url }: TestServer, personId: PersonId): string {
  // On a busy machine the app takes a while until it asks.
  const ticket = context.tickets.make({ personId, lifeMs: 600_000 })
  return `${url}/dev-sign-in?ticket=${ticket}`
}
