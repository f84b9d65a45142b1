import { APP_BUILD_HEADER } from '@fendles/core/wire/appBuild'

export type Api = {
  /** Without a trailing slash. */
  baseUrl: string
  /** Headers that identify the signed-in person and the app build. */
  getHeaders(): Promise<Record<string, string>>
  /** Replaces the global fetch, for tests and platforms with their own HTTP client. */
  fetch?: typeof fetch
  /** The app's build, such as "ios/412". Sent as a header unless `getHeaders` already returns one. */
  build?: string
}

export function withAppBuild(api: Api): Api {
  const { build } = api
  if (build === undefined) return api
  return {
    ...api,
    async getHeaders() {
      const headers = await api.getHeaders()
      const hasBuild = Object.keys(headers).some(
        (name) => name.toLowerCase() === APP_BUILD_HEADER.toLowerCase(),
      )
      return hasBuild ? headers : { ...headers, [APP_BUILD_HEADER]: build }
    },
  }
}
