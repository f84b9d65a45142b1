import { auth } from '@fendles/app/base/account/auth'
import { appLog } from '@fendles/app/base/frame/appLog'
import type { ClosingStep } from '@fendles/app/base/library/createPhoneRuntime'
import { shareSheet } from '@fendles/app/base/platform/share-sheet/shareSheet'
import type {
  SavedFile,
  ShareSheetPort,
} from '@fendles/app/base/platform/share-sheet/shareSheetPort'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { makeNoteOfShare, type SavedShare } from '@fendles/client/writes/shared-in/makeNoteOfShare'
import { idFrom, noteIdSchema, type PersonId } from '@fendles/core/ids/recordId'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { saveShareCaptureRequestSchema } from '@fendles/core/wire/shareCapture'
import { timestampSchema } from '@fendles/core/wire/timestamp'
import { z } from 'zod'

/** The format written by `share-extension/SaveShareController.swift`. */
const savedSchema = z.object({
  id: noteIdSchema,
  person: z.string().transform(idFrom<PersonId>),
  madeAt: timestampSchema,
  isUndone: z.boolean(),
  share: saveShareCaptureRequestSchema,
})

type Saved = SavedShare & { person: PersonId; file: string }

const inTurn = createSerialQueue()

/**
 * Creates notes from what the share sheet saved for the signed-in person. What it saved for others stays until they sign
 * in. A share that fails is tried again next time.
 */
export function importSavedShares(client: Pick<LibraryClient, 'write'>): Promise<void> {
  const sheet = shareSheet
  // Read this now, because somebody else may be signed in once earlier imports have finished.
  const person = auth.getPerson()?.id
  if (!sheet || !person) return Promise.resolve()
  return inTurn(async () => {
    const shares = (await readSharesOf(person, sheet)).toSorted(
      (one, other) => one.share.revision - other.share.revision,
    )
    // A share that was changed in the share sheet has several files. Only the latest one counts.
    const latest = new Map(shares.map((share) => [share.id, share]))
    for (const share of latest.values()) {
      try {
        await client.write(makeNoteOfShare, share)
        for (const { id, file } of shares) if (id === share.id) sheet.removeSaved(file)
      } catch (error) {
        appLog.error('share_sheet.take_in', { id: share.id, cause: String(error) })
      }
    }
  })
}

/** Deletes the person's unprocessed shares when their library is removed from the phone. */
export const removeSavedShares: ClosingStep = async (how) => {
  const sheet = shareSheet
  const person = auth.getPerson()?.id
  if (!sheet || !person || how === 'kept') return
  await inTurn(async () => {
    for (const { file } of await readSharesOf(person, sheet)) sheet.removeSaved(file)
  })
}

async function readSharesOf(person: PersonId, sheet: ShareSheetPort): Promise<Saved[]> {
  const saved = (await sheet.readSaved()).flatMap(readShare)
  return saved.filter((share) => share.person === person)
}

function readShare({ name, text }: SavedFile): Saved[] {
  try {
    return [{ ...savedSchema.parse(JSON.parse(text)), file: name }]
  } catch {
    // Don't log the error, because it could contain the shared text.
    appLog.error('share_sheet.unreadable', { name })
    return []
  }
}
