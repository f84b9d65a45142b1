import { expect, test } from 'vitest'
import { withQuery } from './withQuery'

test.each([
  [{}, '/v1/near'],
  [{ cursor: '', limit: undefined, has_task: false, kinds: null }, '/v1/near'],
  [{ lat: 0, lng: -1.5, only_here: true }, '/v1/near?lat=0&lng=-1.5&only_here=1'],
  [{ q: 'Café & co' }, '/v1/near?q=Caf%C3%A9+%26+co'],
])('converts %j to %s', (query, address) => {
  expect(withQuery('/v1/near', query)).toBe(address)
})
