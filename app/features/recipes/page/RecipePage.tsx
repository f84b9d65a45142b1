import { noteSourceOf, noteSourceRead } from '@fendles/client/reads/noteSource'
import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { RecipesKindIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useRef } from 'react'
import type Animated from 'react-native-reanimated'
import { succeedsOrTells } from '../../../base/frame/succeedsOrTells'
import { useRead } from '../../../base/library/useRead'
import { phoneLocale } from '../../../base/platform/phoneLocale'
import {
  DocumentEyebrow,
  DocumentMetaLine,
  DocumentTitle,
} from '../../../parts/documents/DocumentHead'
import { recipePaint } from '../../../parts/recipes/recipePaint'
import { readingStatusFor, rereadLineFor } from '../../../parts/recipes/shown/readingStatus'
import { recipePaintings } from '../../../parts/recipes/shown/recipePaintings'
import { isShown } from '../../../parts/recipes/shown/shownRecipe'
import { useRecipeUnits } from '../../../parts/recipes/shown/useRecipeUnits'
import { useRecipeLook } from '../../../parts/recipes/useRecipeLook'
import { useRecipeReader } from '../../../parts/recipes/useRecipeReader'
import { LivesInBand } from '../../../parts/things/LivesInBand'
import { SavingNotesBand } from '../../../parts/things/SavingNotesBand'
import { ThingDocument } from '../../../parts/things/ThingDocument'
import { RereadNote } from '../reading/RereadNote'
import { useRecipeReading } from '../reading/useRecipeReading'
import { CookButton } from './CookButton'
import { EmptyRecipeView } from './EmptyRecipeView'
import { emptyRecipe } from './emptyRecipe'
import { RecipeBody } from './RecipeBody'
import { RecipeFactRow } from './RecipeFactRow'
import { RecipeHero } from './RecipeHero'
import { RecipeSheets } from './RecipeSheets'
import { RecoveryBand } from './RecoveryBand'
import { needsRecovery, recipeHeadline, recipePageModel } from './recipePageModel'
import { recipeShareText } from './recipeShareText'
import { useOpenSheet } from './useOpenSheet'
import { useRecipe } from './useRecipe'
import { useRecipeMenu } from './useRecipeMenu'
import { useServings } from './useServings'

export function RecipePage({ page }: { page: ThingOnPage }) {
  const theme = useTheme()
  const scroll = useRef<Animated.ScrollView>(null)
  const reader = useRecipeReader()
  const { thing, notes } = page
  const noteId = notes.at(-1)?.noteId ?? null
  const { data: recipe, isError, refetch } = useRecipe(thing.thingId)
  const { data: source } = useRead(noteId && noteSourceRead(noteId), noteSourceOf)
  const opened = recipe && { thing, noteId, recipe, reader }
  const { sheet, openSheet, closeSheet } = useOpenSheet(thing.thingId)
  const { units, change: changeUnits } = useRecipeUnits()
  const { chosen, change: changeServings } = useServings(opened)
  const { call, readAgain } = useRecipeReading(opened)

  const reading = readingStatusFor({ call, recipe, source })
  const empty = recipe && emptyRecipe({ recipe, reading, source })
  const body =
    recipe && isShown(recipe) && !empty && units
      ? recipePageModel(recipe, { units, locale: phoneLocale(), chosen })
      : null
  const reread = recipe && body && rereadLineFor({ reading, recipe, source })
  const headline = recipeHeadline(thing)
  const look = useRecipeLook({
    picture: thingPictureUrl(thing.attributes),
    paintings: recipe && recipePaintings(recipe),
  })
  const menu = useRecipeMenu({
    page,
    recipe,
    text: body && recipeShareText(thing.name, body),
    units,
    onUnits: changeUnits,
    onReadAgain: readAgain,
    onOpen: openSheet,
  })
  const typeIn = () => openSheet('edit')
  const dismissNotice = () => void succeedsOrTells(reader.markCarryOverSeen(thing.thingId), null)

  return (
    <ThingDocument page={page} menu={menu} scroll={scroll} reachesTop>
      <RecipeHero look={look} />
      <DocumentEyebrow label="Recipe" color={recipePaint(theme).amount} />
      <DocumentTitle title={thing.name} />
      {headline.kinds && <DocumentMetaLine text={headline.kinds} lines={2} />}
      {recipe && needsRecovery(recipe.state) && (
        <RecoveryBand onReview={() => openSheet('recovery')} />
      )}
      {reread && (
        <RereadNote
          reread={reread}
          onTryAgain={readAgain}
          onSeeThem={() => openSheet('carry')}
          onDismiss={dismissNotice}
        />
      )}
      {isError && !recipe && (
        <NotRead glyph={RecipesKindIcon} object="this recipe" onRetry={refetch} />
      )}
      {empty && <EmptyRecipeView empty={empty} onReadAgain={readAgain} onTypeIn={typeIn} />}
      {opened && body && (
        <>
          <RecipeFactRow
            servings={body.servings}
            time={headline.time}
            onServings={changeServings}
          />
          {body.steps.length > 0 && <CookButton recipeId={thing.thingId} />}
          <RecipeBody
            opened={opened}
            recipe={body}
            scroll={scroll}
            onReadAgain={readAgain}
            onTypeIn={typeIn}
          />
        </>
      )}
      <LivesInBand page={page} />
      <SavingNotesBand page={page} />
      {opened && (
        <RecipeSheets opened={opened} sheet={sheet} onOpen={openSheet} onClose={closeSheet} />
      )}
    </ThingDocument>
  )
}
