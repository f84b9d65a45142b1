import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useRead } from '@fendles/app/base/library/useRead'
import { openLink } from '@fendles/app/base/links/openLink'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import type { RecipeSheet } from '@fendles/app/parts/recipes/openRecipe'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { readingStatusFor, rereadLineFor } from '@fendles/app/parts/recipes/shown/readingStatus'
import { useRecipeUnits } from '@fendles/app/parts/recipes/shown/useRecipeUnits'
import { AllNotesBand } from '@fendles/app/parts/things/AllNotesBand'
import { LivesInBand } from '@fendles/app/parts/things/LivesInBand'
import { ThingDocument } from '@fendles/app/parts/things/ThingDocument'
import { noteSourceOf, noteSourceRead } from '@fendles/client/reads/noteSource'
import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { hasRefusedChanges } from '@fendles/core/recipes/reader/loadRecipe'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { RecipesKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useRef } from 'react'
import type Animated from 'react-native-reanimated'
import { useFoundFoods } from '../nutrition/useFoundFoods'
import { RereadBand } from '../reading/RereadBand'
import { useRecipeReading } from '../reading/useRecipeReading'
import { whyNotSaved } from '../whyNotSaved'
import { AskRow } from './AskRow'
import { CookButton } from './CookButton'
import { EmptyRecipeView } from './EmptyRecipeView'
import { emptyRecipe } from './emptyRecipe'
import { RecipeBody } from './RecipeBody'
import { RecipeFactRow } from './RecipeFactRow'
import { RecipeHead } from './RecipeHead'
import { RecipeLinkRows } from './RecipeLinkRows'
import { RecipeSheets } from './RecipeSheets'
import { mayLackParts, needsRecovery, recipeHeadline, recipePageModel } from './recipePageModel'
import { recipeShareText } from './recipeShareText'
import { useOpenedRecipe } from './useOpenedRecipe'
import { useOpenSheet } from './useOpenSheet'
import { useRecipeMenu } from './useRecipeMenu'
import { useServings } from './useServings'
import { WarningBand } from './WarningBand'

export function RecipePage({ page }: { page: ThingOnPage }) {
  const { thing } = page
  const scroll = useRef<Animated.ScrollView>(null)
  const { data: opened, isError, refetch } = useOpenedRecipe(page)
  const { sheet, openSheet: open, closeSheet } = useOpenSheet(thing.thingId)
  const { units, change: changeUnits } = useRecipeUnits()
  const { chosen, change: changeServings, settle } = useServings(opened)
  const { call, readAgain } = useRecipeReading(opened)
  useFoundFoods(opened)

  const recipe = opened?.recipe ?? null
  const noteId = opened?.noteId ?? null
  const openSheet = (next: RecipeSheet) => {
    // Edits can't be saved until refused changes have been reviewed.
    const needsReview = next === 'edit' && recipe && hasRefusedChanges(recipe.state)
    open(needsReview ? 'recovery' : next)
  }
  const { data: source } = useRead(noteId && noteSourceRead(noteId), noteSourceOf)
  const reading = readingStatusFor({ call, recipe, source })
  const empty = recipe && emptyRecipe({ recipe, reading, source })
  const shown =
    recipe && isShown(recipe) && !empty && units
      ? recipePageModel(recipe, { units, locale: phoneLocale(), chosen })
      : null
  const reread = recipe && shown && rereadLineFor({ reading, recipe, source })
  const { time, kinds } = recipeHeadline(thing)

  const menu = useRecipeMenu({
    page,
    recipe,
    text: shown && recipeShareText(thing.name, shown),
    units,
    onUnits: changeUnits,
    onReadAgain: readAgain,
    onOpen: openSheet,
  })
  const typeIn = () => openSheet('edit')

  return (
    <ThingDocument page={page} menu={menu} scroll={scroll} reachesTop>
      <RecipeHead thing={thing} recipe={recipe} kinds={kinds} />
      {recipe && needsRecovery(recipe.state) && (
        <WarningBand
          text={RECIPE_WORDING.recoveryBand}
          action={RECIPE_WORDING.review}
          onPress={() => openSheet('recovery')}
          testID="recipe-recovery-band"
        />
      )}
      {recipe && source?.url && mayLackParts(recipe) && (
        <WarningBand
          text={RECIPE_WORDING.mayLackParts}
          action={RECIPE_WORDING.openPage}
          onPress={() => void openLink(source.url)}
          testID="recipe-incomplete-band"
        />
      )}
      {opened && reread && (
        <RereadBand
          reread={reread}
          onTryAgain={readAgain}
          onSeeThem={() => openSheet('carry')}
          onDismiss={() =>
            void succeedsOrShowsError(opened.reader.markCarryOverSeen(thing.thingId), whyNotSaved)
          }
        />
      )}
      {isError && !recipe && (
        <CouldNotRead glyph={RecipesKindIcon} object="this recipe" onRetry={refetch} />
      )}
      {empty && <EmptyRecipeView empty={empty} onReadAgain={readAgain} onTypeIn={typeIn} />}
      {opened && shown && (
        <>
          <RecipeFactRow
            servings={shown.servings}
            time={time}
            energy={shown.energy}
            onServings={changeServings}
          />
          {shown.steps.length > 0 && <CookButton recipeId={thing.thingId} whenReady={settle} />}
          <RecipeBody
            opened={opened}
            recipe={shown}
            scroll={scroll}
            onReadAgain={readAgain}
            onTypeIn={typeIn}
            onAddToList={() => openSheet('shopping')}
          />
          <AskRow onPress={() => openSheet('ask')} />
        </>
      )}
      {recipe && <RecipeLinkRows recipe={recipe} onOpen={openSheet} />}
      <LivesInBand page={page} />
      <AllNotesBand page={page} />
      {opened && (
        <RecipeSheets
          opened={opened}
          view={{ cookingServings: shown?.servings?.count ?? null, units: units ?? 'original' }}
          sheet={sheet}
          onOpen={openSheet}
          onClose={closeSheet}
        />
      )}
    </ThingDocument>
  )
}
