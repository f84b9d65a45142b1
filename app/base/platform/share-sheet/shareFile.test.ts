import { expect, test, vi } from 'vitest'
import { shareFile } from './shareFile'

const ON_PHONE = 'file:///files/clip'

const phone = vi.hoisted(() => ({ files: new Map<string, string>(), shared: [] as string[] }))

vi.mock('expo-media-library', () => ({}))
vi.mock('expo-sharing', () => ({
  isAvailableAsync: async () => true,
  shareAsync: async (uri: string) => void phone.shared.push(uri),
}))
vi.mock('expo-file-system', () => {
  class Entry {
    uri: string
    constructor(...parts: (string | Entry)[]) {
      this.uri = parts.map((part) => (typeof part === 'string' ? part : part.uri)).join('/')
      // Android fails like this if a name contains square brackets.
      if (/[[\]]/.test(this.uri)) throw new Error('Illegal character in path')
    }
  }
  class Directory extends Entry {
    get name() {
      return this.uri.split('/').at(-1)
    }
    get exists() {
      return this.list().length > 0
    }
    list() {
      const inside = [...phone.files.keys()].filter((uri) => uri.startsWith(`${this.uri}/`))
      return inside.map((uri) => new Directory(uri.slice(0, uri.lastIndexOf('/'))))
    }
    create() {}
    delete() {
      for (const file of phone.files.keys()) {
        if (file.startsWith(`${this.uri}/`)) phone.files.delete(file)
      }
    }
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
  ['from the phone', ON_PHONE, 'waves'],
  ['from the server', 'https://server/clip', 'from https://server/clip'],
])(
  'shares a video %s under its name, without forbidden characters',
  async (_where, address, bytes) => {
    phone.files.set(ON_PHONE, 'waves')
    await shareFile({ address, name: 'Sea: day 1 [cut].mov', mime: 'video/quicktime' })
    const [shared = ''] = phone.shared.splice(0)
    expect(shared.split('/').at(-1)).toBe('Sea  day 1 (cut).mov')
    // The file must still exist, because Android reports success before the other app has read it.
    expect(phone.files.get(shared)).toBe(bytes)
  },
)

test('deletes files shared long ago when another file is shared', async () => {
  const old = 'cache/shared-files/1000/old.mov'
  phone.files.set(old, 'sand')
  await shareFile({ address: ON_PHONE, name: 'new.mov', mime: 'video/quicktime' })
  expect([phone.files.has(old), phone.files.has(phone.shared.at(-1) ?? '')]).toEqual([false, true])
})
