import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { servingsWording } from '@fendles/app/parts/recipes/recipeFacts'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { dayMonthToken } from '@fendles/core/dates/dayWording'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import { versionsOf } from '@fendles/core/recipes/records/liveRecords'
import {
  RecipeChangedError,
  RecipeReviewNeededError,
  RecipeRuleError,
} from '@fendles/core/recipes/records/recipeRuleError'
import { unansweredCarryCount } from '@fendles/core/recipes/service/carrySummary'
import { CARRY_WORDING } from '@fendles/core/recipes/service/carryWording'
import { count } from '@fendles/core/wording/count'
import { factLine } from '@fendles/core/wording/factLine'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { VersionLine } from './VersionLine'

type Props = {
  opened: OpenedRecipe
  visible: boolean
  /** Whether the recipe can't be shown until a version is chosen. */
  mustChoose: boolean
  onClose(): void
  /** Opens the list of the person's changes that couldn't be carried over to the version shown. */
  onSeeChanges(): void
}

export function VersionsSheet({ opened, visible, mustChoose, onClose, onSeeChanges }: Props) {
  const { recipe } = opened
  const [isBusy, setIsBusy] = useState(false)
  const zone = useActiveTimezone()
  const now = useToday(zone)
  const shownId = recipe.status === 'ready' ? recipe.id : null
  const unanswered = unansweredCarryCount(recipe.state.records, shownId)

  async function choose(versionId: string): Promise<void> {
    setIsBusy(true)
    const isShown = await succeedsOrShowsError(showVersion(opened, versionId), whyNotShown)
    setIsBusy(false)
    if (isShown) onClose()
  }
  return (
    <AppSheet visible={visible} onClose={mustChoose ? leavePage : onClose} busy={isBusy}>
      <SheetShell variant="editor" title={RECIPE_WORDING.versions} testID="versions-sheet">
        {versionRows(recipe, (time) => dayMonthToken(time, now, zone)).map((row) => (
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

/** Includes the day on which each version was read, because the other facts are often the same. */
function versionRows({ state, personalChanges }: LoadedRecipe, dayOf: (time: string) => string) {
  const versions = versionsOf(state.records)
  return versions.map(({ id, content, createdAt }) => {
    const changes = personalChanges.filter((change) => change.content.sourceRevisionId === id)
    const recipe = composeRecipe(
      content,
      changes.map((change) => change.content),
    )
    const facts = [
      servingsWording(recipe.yield),
      count(recipe.ingredients.length, 'ingredient'),
      count(recipe.steps.length, 'step'),
      dayOf(createdAt),
    ]
    return { id, title: recipe.title, summary: factLine(facts) ?? '' }
  })
}

/** Retries once if the recipe has changed since it was read. */
async function showVersion(
  { reader, thing: { thingId }, recipe }: OpenedRecipe,
  sourceRevisionId: string,
): Promise<void> {
  try {
    await reader.selectVersion(thingId, { expected: recipe.context, sourceRevisionId })
  } catch (error) {
    if (!(error instanceof RecipeChangedError)) throw error
    const { context, selectedId } = await reader.compareVersions(thingId)
    if (selectedId === sourceRevisionId) return
    await reader.selectVersion(thingId, { expected: context, sourceRevisionId })
  }
}

function whyNotShown(error: unknown): string {
  if (error instanceof RecipeReviewNeededError) return RECIPE_WORDING.versionNeedsReview
  const isGone = error instanceof RecipeRuleError && !(error instanceof RecipeChangedError)
  return isGone ? RECIPE_WORDING.versionGone : RECIPE_WORDING.saveFailed
}
