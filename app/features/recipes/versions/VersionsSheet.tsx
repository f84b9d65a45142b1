import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import {
  RecipeReviewNeededError,
  RecipeRuleError,
} from '@fendles/core/recipes/records/recipeRuleError'
import { unansweredCarryCount } from '@fendles/core/recipes/service/carrySummary'
import { CARRY_WORDING } from '@fendles/core/recipes/service/carryWording'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { showVersion } from './showVersion'
import { VersionLine } from './VersionLine'
import { versionRows } from './versionRows'

type Props = {
  opened: OpenedRecipe
  visible: boolean
  /** Whether the recipe can't be shown until a version is chosen. */
  mustChoose?: boolean
  onClose(): void
  /** Opens the list of the person's changes that couldn't be carried over to the version shown. */
  onSeeChanges(): void
}

export function VersionsSheet({ opened, visible, mustChoose, onClose, onSeeChanges }: Props) {
  const { thing, recipe, reader } = opened
  const [isBusy, setIsBusy] = useState(false)
  const shownId = recipe.status === 'ready' ? recipe.id : null
  const unanswered = unansweredCarryCount(recipe.state.records, shownId)

  async function choose(versionId: string): Promise<void> {
    setIsBusy(true)
    const showing = showVersion(reader, thing.thingId, { versionId, seen: recipe.context })
    const isShown = await succeedsOrShowsError(showing, whyNotShown)
    setIsBusy(false)
    if (isShown) onClose()
  }
  return (
    <AppSheet visible={visible} onClose={mustChoose ? leavePage : onClose} busy={isBusy}>
      <SheetShell variant="editor" title={RECIPE_WORDING.versions} testID="versions-sheet">
        {versionRows(recipe).map((row) => (
          <VersionLine
            key={row.id}
            row={row}
            isShown={row.id === shownId}
            isBusy={isBusy}
            onChoose={() => choose(row.id)}
            unfitting={
              row.id === shownId && unanswered > 0 ? CARRY_WORDING.versionsRow(unanswered) : null
            }
            onSeeChanges={onSeeChanges}
          />
        ))}
      </SheetShell>
    </AppSheet>
  )
}

const leavePage = () => leaveScreen('/library/recipes')

function whyNotShown(error: unknown): string {
  if (error instanceof RecipeReviewNeededError) return RECIPE_WORDING.versionNeedsReview
  return error instanceof RecipeRuleError ? RECIPE_WORDING.versionGone : RECIPE_WORDING.saveFailed
}
