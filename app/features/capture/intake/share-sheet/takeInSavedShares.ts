import { auth } from '@fendles/app/base/account/auth'
import { appLog } from '@fendles/app/base/frame/appLog'
import type { ClosingStep } from '@fendles/app/base/library/createPhoneRuntime'
import { shareSheet } from '@fendles/app/base/platform/shareSheet'
import type { SavedFile, ShareSheetPort } from '@fendles/app/base/platform/shareSheetPort'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { makeNoteOfShare, type SavedShare } from '@fendles/client/writes/shared-in/makeNoteOfShare'
import { idFrom, noteIdSchema, type PersonId } from '@fendles/core/ids/recordId'
import { createTurns } from '@fendles/core/values/createTurns'
import { saveShareCaptureRequestSchema } from '@fendles/core/wire/shareCapture'
import { timestampSchema } from '@fendles/core/wire/timestamp'
import { z } from 'zod'

/** `share-extension/SaveShareController.swift` writes it. */
const savedSchema = z.object({
  id: noteIdSchema,
  person: z.string().transform(idFrom<PersonId>),
  madeAt: timestampSchema,
  isUndone: z.boolean(),
  share: saveShareCaptureRequestSchema,
})

type Saved = SavedShare & { person: PersonId; file: string }

const inTurn = createTurns()

/**
 * Makes notes of what the share sheet saved for the person whose library this is. Others' shares wait
 * for them, and what fails for the next time.
 */
export function takeInSavedShares(client: Pick<LibraryClient, 'write'>): Promise<void> {
  const sheet = shareSheet
  // By its turn, somebody else may be signed in.
  const person = auth.getPerson()?.id
  if (!sheet || !person) return Promise.resolve()
  return inTurn(async () => {
    const own = (await readSharesOf(person, sheet)).toSorted(
      (one, other) => one.share.revision - other.share.revision,
    )
    const latest = new Map(own.map((share) => [share.id, share]))
    for (const share of latest.values()) {
      try {
        await client.write(makeNoteOfShare, share)
        for (const { id, file } of own) if (id === share.id) sheet.removeSaved(file)
      } catch (error) {
        appLog.error('share_sheet.take_in', { id: share.id, cause: String(error) })
      }
    }
  })
}

/** What still waits for a person leaves the phone with their library. */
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
    // The cause could quote what the person shared.
    appLog.error('share_sheet.unreadable', { name })
    return []
  }
}
