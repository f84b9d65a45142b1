import { expect, test } from 'vitest'
import { isFromOutside } from './isFromOutside'

const SHARED = 'file:///private/var/mobile/A1/shared/'

test.each([
  ['accepts', 'content://com.android.providers.media/images/7'],
  ['refuses', 'content://app.fendles.SharingFileProvider/files/library.db'],
  ['refuses', 'content://0@app.fendles.files/library.db'],
  ['refuses', 'file:///data/data/app.fendles/files/library.db'],
  ['accepts', `${SHARED}1/IMG%200001.jpg`],
  ['accepts', 'file:///var/mobile/A1/shared/photo.jpg'],
  ['refuses', `${SHARED}../library.db`],
  ['refuses', `${SHARED}%2e%2e/library.db`],
  ['refuses', `${SHARED}./../library.db`],
  ['refuses', 'file:///private/var/mobile/A1/shared-not/library.db'],
  ['refuses', '/private/var/mobile/A1/shared/photo.jpg'],
])('%s %s as a file from another app', (verb, address) => {
  expect(isFromOutside(address, [SHARED])).toBe(verb === 'accepts')
})
