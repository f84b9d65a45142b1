import { useClient } from '@fendles/app/base/library/useClient'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { ReadingFade } from '@fendles/app/parts/recipes/ReadingFade'
import { isNamedOnCover, RecipePicture } from '@fendles/app/parts/recipes/RecipePicture'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { recipePaintings } from '@fendles/app/parts/recipes/shown/recipePaintings'
import { retriedRecipes, startRecipeReading } from '@fendles/app/parts/recipes/startRecipeReading'
import { typeInRecipe } from '@fendles/app/parts/recipes/typeInRecipe'
import { useRecipeImage } from '@fendles/app/parts/recipes/useRecipeImage'
import { CoverTile } from '@fendles/app/parts/things/list/CoverTile'
import { attributesOf } from '@fendles/app/parts/things/list/thingFields'
import type {
  ThingInList,
  ThingInListProps,
  ThingRowContext,
} from '@fendles/app/parts/things/list/thingInList'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import { type RecipeRow, recipeOfRow } from '@fendles/client/reads/recipes/recipesRead'
import { loadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { durationWording } from '@fendles/core/wording/durationWording'
import { factLine } from '@fendles/core/wording/factLine'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { space } from '@fendles/design/tokens'
import { createContext, useContext, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { minutesOf, timesMade } from './recipeFields'

/** The recipes of the tiles that are on the screen. */
export const RowsInViewContext = createContext<ReadonlyMap<string, RecipeRow>>(new Map())

/** Also shows recipes that are still being read from a note, or couldn't be read. */
export function RecipeTile({ thing, title, colour, onPress, ...context }: ThingInListProps) {
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const retried = useSyncExternalStore(retriedRecipes.subscribe, retriedRecipes.get)
  const { id, noteId } = thing
  const row = useContext(RowsInViewContext).get(id)
  const picture = attributesOf(thing, 'recipe').imageUrl ?? null
  const isPending = noteId !== undefined
  // After "Try again", the earlier failure doesn't count until the server changes `updatedAt`.
  const hasFailed = isPending && thing.hasReadingFailed && retried.get(id) !== thing.updatedAt
  const paintings = hasFailed ? [] : row ? recipePaintings(loadedRecipe(recipeOfRow(row))) : null
  const image = useRecipeImage({ picture, paintings })
  const name = thing.name.trim() || null
  return (
    <CoverTile
      id={id}
      title={title}
      isTitleOnCover={isNamedOnCover(image, name)}
      lines={[isPending ? stateLine({ hasFailed, isAiOff }) : recipeLine(thing, context)]}
      colour={colour}
      cover={
        <ReadingFade isReading={isPending && !hasFailed && !isAiOff}>
          <RecipePicture shape="tall" image={image} name={name} />
        </ReadingFade>
      }
      foot={
        hasFailed && (
          <View style={styles.foot}>
            {!isAiOff && (
              <ActionPill
                label={RECIPE_WORDING.tryAgain}
                accessibilityLabel={`${RECIPE_WORDING.tryAgain}: ${title}`}
                onPress={() => startRecipeReading(client, noteId, thing)}
              />
            )}
            <ActionPill
              label={RECIPE_WORDING.typeItIn}
              accessibilityLabel={`${RECIPE_WORDING.typeItIn}: ${title}`}
              onPress={() => typeInRecipe(client, { noteId, name, namedThingId: id })}
            />
          </View>
        )
      }
      onPress={onPress}
    />
  )
}

type PendingRecipe = { hasFailed: boolean | undefined; isAiOff: boolean }

function stateLine({ hasFailed, isAiOff }: PendingRecipe): string {
  if (isAiOff) return RECIPE_WORDING.aiOff
  return hasFailed ? RECIPE_WORDING.couldntRead : RECIPE_WORDING.stillBeingRead
}

/** For example "✓ Made · 45 min", or "✓ Made 3 times · 45 min" in a list sorted by how often recipes were made. */
function recipeLine(recipe: ThingInList, { sortedBy, moment }: ThingRowContext): string | null {
  const times = timesMade(recipe)
  const since = sortedBy === 'since_made' && dayToken(recipe.stateAt, moment)
  const often = sortedBy === 'times_made' && times > 1 && `${times} times`
  const made = times > 0 && [RECIPE_WORDING.made, since || often].filter(Boolean).join(' ')
  return factLine([made, durationWording(minutesOf(recipe))])
}

const styles = StyleSheet.create({
  foot: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2, marginTop: space.s2 },
})
