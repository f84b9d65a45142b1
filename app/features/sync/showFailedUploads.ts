import { makeRead } from '@fendles/client/reads/makeRead'
import {
  type FailedFile,
  FILE_PROBLEMS,
  uploadFailureNotice,
} from '@fendles/core/files/uploadFailures'
import { Sql } from '@fendles/core/schema/sql'
import { showMessage } from '../../base/frame/appMessage'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'
import { followRead } from '../../base/library/followRead'

const failedFilesRead = makeRead<FailedFile & { id: string }>(
  Sql`SELECT id, kind, last_error AS problem FROM files_to_send WHERE state = 'failed' OR last_error = ?`,
  [FILE_PROBLEMS.overLimit],
)

/** Files are refused one after the other, so wait this long and show one message for all of them. */
const MESSAGE_DELAY_MS = 3000

/** Ignores uploads that had already failed when the library was opened. */
export const showFailedUploads: UpkeepJob = (client) => {
  const failed = followRead(client, failedFilesRead)
  let reportedIds: Set<string> | null = null
  let waiting: ReturnType<typeof setTimeout> | undefined

  function tell(): void {
    const files = failed.rows()
    const news = files.filter(({ id }) => !reportedIds?.has(id))
    reportedIds = new Set(files.map(({ id }) => id))
    const text = uploadFailureNotice(news)
    if (text) showMessage({ kind: 'failure', text })
  }
  const stop = failed.subscribe(() => {
    if (!failed.isRead()) return
    if (reportedIds === null) {
      // Files that were too large for the network are being retried. If they still are, this says so again.
      const earlier = failed.rows().filter(({ problem }) => problem !== FILE_PROBLEMS.overLimit)
      reportedIds = new Set(earlier.map(({ id }) => id))
      return
    }
    clearTimeout(waiting)
    waiting = setTimeout(tell, MESSAGE_DELAY_MS)
  })
  return () => {
    clearTimeout(waiting)
    stop()
  }
}
