import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import { paths } from './paths'

test('writes each id as exactly one path segment, but keeps “:id” for the server’s route patterns', () => {
  expect(paths.note.opened(idFrom('a/b?c'))).toBe('/v1/items/a%2Fb%3Fc/opened')
  expect(paths.note.opened(':id')).toBe('/v1/items/:id/opened')
  for (const id of ['', '.', '..']) expect(() => paths.note.opened(idFrom(id))).toThrow()
})
