import type { RunningServer } from '../startServer'

export type Ask = (path: string, options?: { method?: string; body?: unknown }) => Promise<Response>

export type SessionClient = { ask: Ask; getHeaders(): Promise<Record<string, string>> }

/** Sends requests as a signed-in device would, for tests and the sample library. */
export function sessionClient(
  server: Pick<RunningServer, 'url' | 'context'>,
  session: string,
): SessionClient {
  async function getHeaders() {
    const sessionToken = await server.context.sessions.token(session)
    return { authorization: `Bearer ${sessionToken?.token}` }
  }
  return {
    getHeaders,
    async ask(path, { method = 'GET', body } = {}) {
      return fetch(server.url + path, {
        method,
        headers: { ...(await getHeaders()), 'content-type': 'application/json' },
        body: body === undefined ? undefined : JSON.stringify(body),
      })
    },
  }
}
