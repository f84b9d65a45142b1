import { expect, test, vi } from 'vitest'
import { shareFile } from './shareFile'

const HERE = 'file:///files/clip'

/** What each file of the phone holds, and what other apps were given. */
const phone = vi.hoisted(() => ({ files: new Map<string, string>(), shared: [] as unknown[] }))

vi.mock('expo-media-library', () => ({}))
vi.mock('expo-sharing', () => ({
  shareAsync: async (uri: string) =>
    void phone.shared.push([uri.split('/').at(-1), phone.files.get(uri)]),
}))
vi.mock('expo-file-system', () => {
  class Entry {
    uri: string
    constructor(...parts: (string | Entry)[]) {
      this.uri = parts.map((part) => (typeof part === 'string' ? part : part.uri)).join('/')
    }
  }
  class Directory extends Entry {
    create() {}
    delete() {}
  }
  class File extends Entry {
    static async downloadFileAsync(url: string, to: File) {
      phone.files.set(to.uri, `from ${url}`)
    }
    async copy(to: File) {
      const bytes = phone.files.get(this.uri)
      if (bytes === undefined) throw new Error('There is no such file.')
      phone.files.set(to.uri, bytes)
    }
  }
  return { Directory, File, Paths: { cache: 'cache' } }
})

test.each([
  ['on the phone', HERE, 'waves'],
  ['that only the server has', 'https://server/clip', 'from https://server/clip'],
])('a video %s is shared under its name', async (_where, address, bytes) => {
  phone.files.set(HERE, 'waves')
  await shareFile({ address, name: 'Sea: day 1.mov', mime: 'video/quicktime' })
  expect(phone.shared.splice(0)).toEqual([['Sea  day 1.mov', bytes]])
})
