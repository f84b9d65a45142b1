import { expect, test } from 'vitest'
import { FILE_PROBLEMS, uploadFailureNotice } from './uploadFailures'

const here = { kind: 'image', problem: FILE_PROBLEMS.refused }
const gone = { kind: 'image', problem: FILE_PROBLEMS.fileGone }

test.each([
  [[], null],
  [[here], 'Couldn’t upload a photo · it’s only on this phone, open the note to try again'],
  [[{ ...gone, kind: 'audio' }], 'Couldn’t upload a recording · it is no longer on this phone'],
  [
    [here, gone],
    'Couldn’t upload 2 files · 1 is no longer on this phone. The other is only on this phone, open the note to try again',
  ],
  [
    [here, here, here, gone, gone],
    'Couldn’t upload 5 files · 2 are no longer on this phone. The other 3 are only on this phone, open the note to try again',
  ],
])('describes failed uploads: $1', (files, notice) => {
  expect(uploadFailureNotice(files)).toBe(notice)
})
