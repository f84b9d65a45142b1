import { APP_BUILD_HEADER } from '@fendles/core/wire/appBuild'

/** How the client reaches the app's server. */
export type Api = {
  /** Without a slash at its end. */
  baseUrl: string
  /** Who is signed in, and which build asks. */
  getHeaders(): Promise<Record<string, string>>
  /** For tests and platforms with a client of their own. */
  fetch?: typeof fetch
  /** Such as "ios/412". */
  build?: string
}

/** The server turns away requests that don't say which build they come from. */
export function withAppBuild(api: Api): Api {
  const { build } = api
  if (build === undefined) return api
  return {
    ...api,
    async getHeaders() {
      const headers = await api.getHeaders()
      const isNamed = Object.keys(headers).some(
        (name) => name.toLowerCase() === APP_BUILD_HEADER.toLowerCase(),
      )
      return isNamed ? headers : { ...headers, [APP_BUILD_HEADER]: build }
    },
  }
}
