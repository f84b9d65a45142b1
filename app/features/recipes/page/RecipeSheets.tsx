import type { RecipeSheet } from '@fendles/app/parts/recipes/openRecipe'
import type { ChatRecipeView } from '@fendles/core/wire/chat'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { AskSheet } from '../ask/AskSheet'
import { PlanSheet } from '../cook/PlanSheet'
import { TimesMadeSheet } from '../cook/TimesMadeSheet'
import { EditSheet } from '../edit/EditSheet'
import { NutritionSheet } from '../nutrition/NutritionSheet'
import type { OpenedRecipe } from '../openedRecipe'
import { RecoverySheet } from '../review/RecoverySheet'
import { AddToListSheet } from '../shopping/AddToListSheet'
import { CarrySheet } from '../versions/CarrySheet'
import { VersionsSheet } from '../versions/VersionsSheet'
import { IssuesSheet } from './IssuesSheet'
import { needsRecovery } from './recipePageModel'

type Props = {
  opened: OpenedRecipe
  /** The amounts that the page shows. */
  view: ChatRecipeView
  sheet: RecipeSheet | null
  onOpen(sheet: RecipeSheet): void
  onClose(): void
}

/** What opens over a recipe's page, one at a time. */
export function RecipeSheets({ opened, view, sheet, onOpen, onClose }: Props) {
  // Changes were made to several versions: only the person knows which one they mean.
  // A recipe with refused changes takes no choice before these are reviewed.
  const { status, state } = opened.recipe
  const mustChoose = status === 'choose' && !needsRecovery(state)
  const goTo = (next: RecipeSheet) => () => {
    onClose()
    afterSheetDismissed(() => onOpen(next))
  }
  const sheetOf = (name: RecipeSheet) => ({
    opened,
    visible: !mustChoose && sheet === name,
    onClose,
  })
  return (
    <>
      <EditSheet {...sheetOf('edit')} onReview={goTo('recovery')} />
      <RecoverySheet {...sheetOf('recovery')} />
      <CarrySheet {...sheetOf('carry')} />
      <IssuesSheet {...sheetOf('issues')} />
      <TimesMadeSheet {...sheetOf('timesMade')} />
      <PlanSheet {...sheetOf('plan')} />
      <AddToListSheet {...sheetOf('shopping')} />
      <NutritionSheet {...sheetOf('nutrition')} />
      <AskSheet {...sheetOf('ask')} view={view} />
      <VersionsSheet
        {...sheetOf('versions')}
        visible={mustChoose || sheet === 'versions'}
        mustChoose={mustChoose}
        onSeeChanges={goTo('carry')}
      />
    </>
  )
}
