import { expect, test } from 'vitest'
import { withQuery } from './withQuery'

test.each([
  ['keeps a path without parameters', {}, '/v1/near'],
  [
    'leaves out empty, missing and false values',
    { cursor: '', limit: undefined, has_task: false, kinds: null },
    '/v1/near',
  ],
  [
    'keeps zero, and writes true as 1',
    { lat: 0, lng: -1.5, only_here: true },
    '/v1/near?lat=0&lng=-1.5&only_here=1',
  ],
  ['encodes special characters', { q: 'Café & co' }, '/v1/near?q=Caf%C3%A9+%26+co'],
])('%s', (_case, query, address) => {
  expect(withQuery('/v1/near', query)).toBe(address)
})
