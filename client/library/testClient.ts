import { openTestLibrary, TEST_USER, testPlatform } from '../database/testLibrary'
import { testFiles } from '../files/testFiles'
import type { LibraryClient } from './libraryClient'
import { openClient } from './openClient'

/**
 * A signed-in library without a network, for tests. Without a `folder`, it uses a temporary one that is removed
 * when the client closes.
 */
export async function openTestClient(options?: { folder: string }): Promise<LibraryClient> {
  const db = await openTestLibrary(options)
  const client = await openClient({
    userId: TEST_USER,
    platform: { ...testPlatform(db.folder), openDatabase: async () => db },
    files: testFiles(db.folder),
    api: {
      baseUrl: 'http://server.test',
      getHeaders: async () => ({}),
      fetch: () => Promise.reject(new TypeError('No network.')),
    },
    isSignedIn: () => true,
    network: { isOnline: () => false, subscribe: () => () => {} },
    onError: () => {},
  })
  await client.signIn()
  return client
}
