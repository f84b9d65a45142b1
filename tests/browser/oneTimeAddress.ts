import type { TestServer } from '../../server/testServer'

/** Signs the person in where nobody is. */
export function oneTimeAddress({ context, url }: TestServer, personId: string): string {
  const ticket = context.tickets.make({ personId, lifeMs: 60_000 })
  return `${url}/dev-sign-in?ticket=${ticket}`
}
