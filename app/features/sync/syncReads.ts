import {
  type MigrationReport,
  migrationReportOf,
  migrationReportRead,
} from '@fendles/client/library/older/migrationReport'
import { makeRead } from '@fendles/client/reads/makeRead'
import { notesToReviewRead } from '@fendles/client/reads/notes/notesToReview'
import { notTakenRead } from '@fendles/client/reads/notTakenChanges'
import { recipesToReviewRead } from '@fendles/client/recipes/review/recipesToReview'
import { REFUSED_NOTES_SQL, type RefusedNote } from '@fendles/client/upload/refusedNotes'
import { withLeftBehind } from '../../base/library/older/leftBehind'
import { useStatus } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useKeptTexts } from '../../parts/notes/kept/useKeptTexts'
import { withoutRecipeChanges } from './notTaken'
import { type SyncRowMeta, syncRowMeta } from './syncRowMeta'

/** Everything that stays on this device until the person decides. */
export function useToReview() {
  const { data: refused } = useRead(notTakenRead())
  const { data: refusedNotes } = useRead(makeRead<RefusedNote>(REFUSED_NOTES_SQL))
  const { data: notesToReview } = useRead(notesToReviewRead())
  const { data: recipes } = useRead(recipesToReviewRead())
  const keptTexts = useKeptTexts()
  const toReview =
    refusedNotes.length + notesToReview.length + recipes.length + keptTexts.texts.length
  return { refused, refusedNotes, notesToReview, recipes, keptTexts, toReview }
}

/** Data from before the first release that couldn't be moved into the current library. */
export function useMigrationReport(): MigrationReport {
  return migrationReportOf(useRead(migrationReportRead()).data)
}

/** The text at the end of the row that opens the sync screen. */
export function useSyncRowMeta(): SyncRowMeta | null {
  const { refused, toReview } = useToReview()
  const meta = syncRowMeta(useStatus(), withoutRecipeChanges(refused).length + toReview)
  return withLeftBehind(meta, useMigrationReport())
}
