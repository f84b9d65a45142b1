import { type RecipeSheet, requestedSheet } from '@fendles/app/parts/recipes/openRecipe'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { ChatRecipeView } from '@fendles/core/wire/chat'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useIsFocused } from 'expo-router'
import { useState, useSyncExternalStore } from 'react'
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
  /** The servings and units shown on the page. */
  view: ChatRecipeView
  sheet: RecipeSheet | null
  onOpen(sheet: RecipeSheet): void
  onClose(): void
}

export function RecipeSheets({ opened, view, sheet, onOpen, onClose }: Props) {
  const { status, state } = opened.recipe
  // Before choosing a version, the person has to review changes that were refused or couldn't be sent.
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

/** The open sheet of a recipe's page. Other screens can request one with `openRecipe`. */
export function useOpenSheet(recipeId: ThingId) {
  const [chosen, setChosen] = useState<RecipeSheet | null>(null)
  const requested = useSyncExternalStore(requestedSheet.subscribe, requestedSheet.get)
  const isInFront = useIsFocused()
  const openSheet = (sheet: RecipeSheet | null) => {
    requestedSheet.set(null)
    setChosen(sheet)
  }
  return {
    sheet: isInFront && requested?.recipeId === recipeId ? requested.sheet : chosen,
    openSheet,
    closeSheet: () => openSheet(null),
  }
}
