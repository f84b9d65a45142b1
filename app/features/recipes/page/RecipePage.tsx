import { openCook } from '@fendles/app/base/frame/navigation/openCook'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useRead } from '@fendles/app/base/library/useRead'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import type { RecipeSheet } from '@fendles/app/parts/recipes/openRecipe'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { readingStatusFor, rereadLineFor } from '@fendles/app/parts/recipes/shown/readingStatus'
import { useRecipeUnits } from '@fendles/app/parts/recipes/shown/useRecipeUnits'
import { AllNotesBand } from '@fendles/app/parts/things/AllNotesBand'
import { LivesInBand } from '@fendles/app/parts/things/LivesInBand'
import { ThingDocument } from '@fendles/app/parts/things/ThingDocument'
import { noteSourceOf, noteSourceRead } from '@fendles/client/reads/notes/noteSource'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { hasRefusedChanges } from '@fendles/core/recipes/reader/loadRecipe'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { PillButton } from '@fendles/design/controls/PillButton'
import { PlayIcon, RecipesKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { useRef } from 'react'
import { StyleSheet } from 'react-native'
import type Animated from 'react-native-reanimated'
import { useFoundFoods } from '../nutrition/useFoundFoods'
import { useOpenedRecipe } from '../openedRecipe'
import { RereadBand } from '../reading/RereadBand'
import { useRecipeReading } from '../reading/useRecipeReading'
import { whyNotSaved } from '../whyNotSaved'
import { AskRow } from './AskRow'
import { EmptyRecipeView } from './EmptyRecipeView'
import { emptyRecipe } from './emptyRecipe'
import { RecipeBody } from './RecipeBody'
import { RecipeFactRow } from './RecipeFactRow'
import { RecipeHead } from './RecipeHead'
import { RecipeLinkRows } from './RecipeLinkRows'
import { RecipeSheets, useOpenSheet } from './RecipeSheets'
import { RecipeWarnings } from './RecipeWarnings'
import { recipeShareText } from './recipeAsText'
import { recipeHeadline, recipePageModel } from './recipePageModel'
import { useRecipeMenu } from './useRecipeMenu'
import { useServings } from './useServings'

export function RecipePage({ page }: { page: ThingOnPage }) {
  const { thing } = page
  const scroll = useRef<Animated.ScrollView>(null)
  const { data: opened, isError, refetch } = useOpenedRecipe(page)
  const { sheet, openSheet: open, closeSheet } = useOpenSheet(thing.thingId)
  const { units, change: changeUnits } = useRecipeUnits()
  const { chosen, change: changeServings, settle } = useServings(opened)
  const { call, readAgain, hideFailure } = useRecipeReading(opened)
  useFoundFoods(opened)

  const recipe = opened?.recipe ?? null
  const noteId = opened?.noteId ?? null
  // Sheets and cooking read the stored servings, so save those that the person just chose first.
  const openSheet = async (next: RecipeSheet) => {
    await settle()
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
  const cook = () => void settle().then(() => openCook(thing.thingId))

  return (
    <ThingDocument
      page={page}
      menu={menu}
      scroll={scroll}
      reachesTop
      isOpening={!(recipe && units) && !isError}
    >
      <RecipeHead thing={thing} recipe={recipe} kinds={kinds} />
      {recipe && (
        <RecipeWarnings
          recipe={recipe}
          sourceUrl={source?.url}
          onReview={() => openSheet('recovery')}
        />
      )}
      {opened && reread && (
        <RereadBand
          reread={reread}
          onTryAgain={readAgain}
          onSeeThem={() => openSheet('carry')}
          onDismiss={() =>
            void succeedsOrShowsError(
              reread.kind === 'failed'
                ? hideFailure(opened)
                : opened.reader.markCarryOverSeen(thing.thingId),
              whyNotSaved,
            )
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
          {shown.steps.length > 0 && <CookButton onPress={cook} />}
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

function CookButton({ onPress }: { onPress(): void }) {
  const { accent, onAccent } = useTheme().color
  return (
    <PillButton
      label={RECIPE_WORDING.cook}
      lead={<PlayIcon color={onAccent} size={icon.mark} />}
      paint={{ fill: accent, label: onAccent }}
      onPress={onPress}
      style={[documentStyles.margins, styles.button]}
      testID="recipe-cook"
    />
  )
}

const styles = StyleSheet.create({ button: { marginTop: space.s3 } })
