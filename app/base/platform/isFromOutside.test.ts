import { expect, test } from 'vitest'
import { isFromOutside } from './isFromOutside'

const SHARED = 'file:///private/var/mobile/A1/shared/'

test.each([
  ['content://com.android.providers.media/images/7', true],
  ['content://app.fendles.SharingFileProvider/files/library.db', false],
  ['content://0@app.fendles.files/library.db', false],
  ['file:///data/data/app.fendles/files/library.db', false],
  [`${SHARED}1/IMG%200001.jpg`, true],
  ['file:///var/mobile/A1/shared/photo.jpg', true],
  [`${SHARED}../library.db`, false],
  [`${SHARED}%2e%2e/library.db`, false],
  ['file:///private/var/mobile/A1/shared-not/library.db', false],
  ['/private/var/mobile/A1/shared/photo.jpg', false],
])('accepts %s: %s', (address, isAllowed) => {
  expect(isFromOutside(address, [SHARED])).toBe(isAllowed)
})
