import { openLink } from '@fendles/app/base/links/openLink'
import { openAiSettings } from '@fendles/app/base/person/aiOffMessage'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { RecipeOnCard } from './recipeRow'

export function hasPills({ state, waitsForAi }: RecipeOnCard): boolean {
  return waitsForAi || state === 'unread'
}

type Props = { row: RecipeOnCard; onTryAgain(): void; onTypeIn(): void }

export function RecipePills({ row, onTryAgain, onTypeIn }: Props) {
  const { name, state, waitsForAi, canTryAgain, creator } = row
  const ofRecipe = (label: string) => (name ? `${label}: ${name}` : label)
  const { tryAgain, openSettings, typeItIn } = RECIPE_WORDING
  return (
    <View style={styles.pills}>
      {waitsForAi && <ActionPill label={openSettings} onPress={openAiSettings} />}
      {canTryAgain && (
        <ActionPill label={tryAgain} accessibilityLabel={ofRecipe(tryAgain)} onPress={onTryAgain} />
      )}
      {state === 'unread' && (
        <ActionPill
          label={typeItIn}
          accessibilityLabel={ofRecipe(typeItIn)}
          onPress={onTypeIn}
          testID="recipe-type-in"
        />
      )}
      {creator && (
        <ActionPill
          label={creator.label}
          accessibilityLabel={ofRecipe(creator.label)}
          onPress={() => void openLink(creator.url)}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
})
