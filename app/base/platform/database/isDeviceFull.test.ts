import { expect, test } from 'vitest'
import { isDeviceFull } from './isDeviceFull'

const onAndroid = (cause: string) =>
  new Error(`Call to function 'FileSystemFile.copy' has been rejected.\n→ Caused by: ${cause}`)

test.each([
  [true, 'a full browser', new DOMException('', 'QuotaExceededError')],
  [
    true,
    'a full Android phone',
    onAndroid('java.io.IOException: write failed: ENOSPC (No space left on device)'),
  ],
  [
    true,
    'a full iPhone',
    new Error('The file “a.jpg” couldn’t be saved because there isn’t enough space.'),
  ],
  [
    true,
    'a full iPhone that names its storage',
    new Error('You can’t save the file “a.jpg” because the volume “Data” is out of space.'),
  ],
  [true, 'a database on a full device', new Error('database or disk is full')],
  [false, 'a missing file on Android', onAndroid('java.nio.file.NoSuchFileException: /data/a.jpg')],
  [
    false,
    'a missing file on an iPhone',
    new Error('The file “a.jpg” couldn’t be opened because there is no such file.'),
  ],
])('returns %s for the error of %s', (expected, _what, error) => {
  expect(isDeviceFull(error)).toBe(expected)
})
