import { openRecipeReadings } from '@fendles/app/base/frame/navigation/openRecipeReadings'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { SettingsGlyph } from '@fendles/app/parts/settings/rows/SettingsGlyph'
import { SettingsJobRow } from '@fendles/app/parts/settings/rows/SettingsJobRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { readOnce } from '@fendles/client/reads/makeRead'
import {
  noteWithRecipeToReviewRead,
  recipesToReread,
  recipesToRereadRead,
} from '@fendles/client/recipes/recipesToReread'
import { rereadCounts, rereadDetail } from '@fendles/core/recipes/service/rereadAll'
import { RecipesKindIcon } from '@fendles/design/glyphs/icons'
import { useOutcome } from '@fendles/design/messages/useOutcome'
import { useRereadBatch } from './useRereadBatch'

const GLYPH = <SettingsGlyph glyph={RecipesKindIcon} pigment="ochre" />

/** Asks the server to read saved recipes whose source was never read, or where reading it failed. */
export function RereadRecipesRow({ last }: SettingsRowProps) {
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const { data, isFetched, isError, refetch } = useRead(recipesToRereadRead(), recipesToReread)
  const { isRunning, end, message, run, stop } = useRereadBatch()
  const list = isFetched ? data : null
  const { waiting, failed, review } = rereadCounts(data)
  const progress = rereadDetail({
    list,
    listFailed: isError,
    end: isAiOff && waiting > 0 ? 'consent' : end,
    running: isRunning,
  })
  const detail = message ?? progress
  // At the end, the list still contains the last recipe for a moment.
  useOutcome(isRunning || (end === 'finished' && waiting > 0), detail)
  const hasFailed = failed > 0 && !isRunning
  const needsReview = review > 0 && !isRunning

  async function openReview(): Promise<void> {
    const [next] = await readOnce(client.db, noteWithRecipeToReviewRead())
    if (next) openRecipeReadings(next.noteId)
  }

  function action() {
    if (isError) return { label: 'Try again', onPress: refetch }
    if (isRunning) return { label: 'Stop', onPress: stop }
    const isUnfinished = end !== null && end !== 'finished' && waiting > 0
    return {
      label: isUnfinished ? 'Continue' : 'Check recipes',
      disabled: isAiOff,
      onPress: () => void run({ onlyFailed: false }),
    }
  }
  return (
    <>
      <SettingsJobRow
        lead={GLYPH}
        title="Check saved recipes"
        detail={detail}
        // Without the button, the first text fits on one line. If it took two, the rows below would soon move up.
        action={list || isError ? { kind: 'rest', ...action() } : null}
        last={last && !hasFailed && !needsReview}
      />
      {hasFailed && (
        <SettingsJobRow
          lead={GLYPH}
          title="Recipes that need another try"
          action={{
            kind: 'rest',
            label: 'Try again',
            disabled: isAiOff,
            onPress: () => void run({ onlyFailed: true }),
          }}
          last={last && !needsReview}
        />
      )}
      {needsReview && (
        <SettingsJobRow
          lead={GLYPH}
          title="Recipes that need your review"
          action={{ kind: 'rest', label: 'Review', onPress: () => void openReview() }}
          last={last}
        />
      )}
    </>
  )
}
