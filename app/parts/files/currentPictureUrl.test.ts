import { expect, test, vi } from 'vitest'
import { currentPictureUrl } from './currentPictureUrl'

vi.mock(import('../../base/config/buildConfig'), async (original) => ({
  ...(await original()),
  SERVER_ORIGIN: 'https://notes.example.org',
}))

test.each([
  [
    'http://localhost:4040/files/pictures/k-B59_x',
    'https://notes.example.org/files/pictures/k-B59_x',
  ],
  [
    'https://films.example/files/pictures/heat.jpg',
    'https://films.example/files/pictures/heat.jpg',
  ],
])('loads %s from %s after the server has moved', (stored, current) => {
  expect(currentPictureUrl(stored)).toBe(current)
})
