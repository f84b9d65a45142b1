import { readLibraryFactsWithPrefix } from '@fendles/client/database/libraryFactTable'
import {
  type FailingNoteChange,
  failingNoteChangesRead,
} from '@fendles/client/reads/failingChanges'
import { readOnce } from '@fendles/client/reads/makeRead'
import { upload_attempts } from '@fendles/client/schema/deviceTables'
import { changeLibraryFacts } from '@fendles/client/writes/changeLibraryFacts'
import { appLog } from '../../base/frame/appLog'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'
import { crashReports } from '../../base/reports/crashReports'

/** Reported changes are stored under this prefix, so that each is only reported once, even after a restart. */
const REPORTED_PREFIX = 'held-told:'

class NoteHeldError extends Error {
  override name = 'NoteHeldError'
}

/** Sends a crash report for each note change that failed with a server error. */
export const reportFailingNotes: UpkeepJob = (client) => {
  let lastReport = Promise.resolve()

  async function report(): Promise<void> {
    const failing = await readOnce(client.db, failingNoteChangesRead())
    const reported = await readLibraryFactsWithPrefix(client.db, REPORTED_PREFIX)
    const unreported = failing.filter(({ opId }) => !reported.has(REPORTED_PREFIX + opId))
    const resolved = [...reported.keys()].filter(
      (name) => !failing.some(({ opId }) => REPORTED_PREFIX + opId === name),
    )
    if (unreported.length + resolved.length === 0) return
    await changeLibraryFacts(client, async (facts) => {
      for (const name of resolved) await facts.set(name, null)
      for (const { opId } of unreported) await facts.set(REPORTED_PREFIX + opId, '1')
    })
    for (const change of unreported) crashReports.capture(new NoteHeldError(), detailsOf(change))
  }

  const reportNext = () => {
    lastReport = lastReport
      .then(report)
      .catch((error) => appLog.warn('sync.held', { cause: String(error) }))
  }
  return client.db.onChange([upload_attempts.name], reportNext)
}

/** Must not contain anything that the person has written. */
function detailsOf({ noteId, entity, op, madeAt, attempts }: FailingNoteChange) {
  return { noteId, change: `${entity} ${op}`, ageMs: Date.now() - Date.parse(madeAt), attempts }
}
