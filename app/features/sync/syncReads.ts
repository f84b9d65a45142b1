import {
  type MigrationReport,
  migrationReportOf,
  migrationReportRead,
} from '@fendles/client/library/older/migrationReport'
import { makeRead } from '@fendles/client/reads/makeRead'
import { type NotTakenChange, notTakenRead } from '@fendles/client/reads/notTakenChanges'
import {
  type RecipeToReview,
  recipesToReviewRead,
} from '@fendles/client/recipes/review/recipesToReview'
import { REFUSED_NOTES_SQL, type RefusedNote } from '@fendles/client/upload/refusedNotes'
import { withLeftBehind } from '../../base/library/older/leftBehind'
import { useStatus } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useKeptTexts } from '../../parts/notes/kept/useKeptTexts'
import { type SyncRowMeta, syncRowMeta } from './syncRowMeta'

/** Changes and new notes that couldn't be saved on the server. */
export function useNotTaken(): { refused: NotTakenChange[]; notes: RefusedNote[] } {
  const { data: refused } = useRead(notTakenRead())
  const { data: notes } = useRead(makeRead<RefusedNote>(REFUSED_NOTES_SQL))
  return { refused, notes }
}

export function useRecipesToReview(): RecipeToReview[] {
  return useRead(recipesToReviewRead()).data
}

/** Data from before the first release that couldn't be moved into the current library. */
export function useMigrationReport(): MigrationReport {
  return migrationReportOf(useRead(migrationReportRead()).data)
}

/** The text at the end of the row that opens the sync screen. */
export function useSyncRowMeta(): SyncRowMeta | null {
  const { refused, notes } = useNotTaken()
  const { texts } = useKeptTexts()
  const meta = syncRowMeta(useStatus(), refused.length + notes.length + texts.length)
  return withLeftBehind(meta, useMigrationReport())
}
