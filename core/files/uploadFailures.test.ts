import { expect, test } from 'vitest'
import { FILE_PROBLEMS, uploadFailureNotice } from './uploadFailures'

const onPhone = { kind: 'image', problem: FILE_PROBLEMS.refused }
const overLimit = { kind: 'image', problem: FILE_PROBLEMS.overLimit }
const lost = { kind: 'image', problem: FILE_PROBLEMS.fileGone }

test.each([
  [[onPhone], 'Couldn’t upload a photo · it’s only on this phone, open the note to try again'],
  [
    [overLimit],
    'Couldn’t upload a photo · too large for the network between this phone and the server',
  ],
  [[{ ...lost, kind: 'audio' }], 'Couldn’t upload a recording · it is no longer on this phone'],
  [
    [onPhone, lost],
    'Couldn’t upload 2 files · 1 is no longer on this phone. The other is only on this phone, open the note to try again',
  ],
  [
    [onPhone, onPhone, onPhone, lost, lost],
    'Couldn’t upload 5 files · 2 are no longer on this phone. The other 3 are only on this phone, open the note to try again',
  ],
])('says “$1”', (files, notice) => {
  expect(uploadFailureNotice(files)).toBe(notice)
})

test('says nothing if no upload has failed', () => {
  expect(uploadFailureNotice([])).toBeNull()
})
