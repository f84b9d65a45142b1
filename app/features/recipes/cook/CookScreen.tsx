import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { PageTitle } from '@fendles/app/base/frame/PageTitle'
import { useFootMessages } from '@fendles/app/base/frame/useFootMessages'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { useRecipeUnits } from '@fendles/app/parts/recipes/shown/useRecipeUnits'
import type { ThingId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { Ground } from '@fendles/design/Ground'
import { RecipesKindIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { CookHead } from './CookHead'
import { CookingView } from './CookingView'
import { cookSteps } from './cookSteps'
import { useCook } from './useCook'

type Props = { recipeId: ThingId }

export function CookScreen({ recipeId }: Props) {
  useFootMessages()
  return (
    <View testID="cook-screen" style={styles.screen}>
      <Ground />
      <Cook recipeId={recipeId} />
    </View>
  )
}

function Cook({ recipeId }: Props) {
  const state = useCook(recipeId)
  const { units } = useRecipeUnits()
  const close = () => leaveScreen(`/thing/${recipeId}`)
  if (state.kind === 'over') return <NotCooking line={state.line} onClose={close} />
  if (state.kind === 'unavailable') {
    return <NotCooking line={state.line} onTryAgain={state.retry} onClose={close} />
  }
  if (state.kind === 'opening' || !units) return <NotCooking line={null} onClose={close} />

  const { cook } = state
  const options = { units, locale: phoneLocale() }
  const steps = cookSteps(cook, options)
  if (steps.length === 0) return <NotCooking line={RECIPE_WORDING.noSteps} onClose={close} />
  return <CookingView cook={cook} steps={steps} options={options} onClose={close} />
}

type NotCookingProps = {
  /** Why cooking isn't possible. Null while the session is opening. */
  line: string | null
  onTryAgain?(): void
  onClose(): void
}

function NotCooking({ line, onTryAgain, onClose }: NotCookingProps) {
  const { tertiary } = useTheme().color
  return (
    <>
      {line !== null && <PageTitle title="Cooking" />}
      <CookHead onClose={onClose} />
      <View style={styles.middle}>
        {line === null ? (
          <ActivityIndicator color={tertiary} accessibilityLabel="Opening" />
        ) : (
          <EmptyState
            announce
            glyph={RecipesKindIcon}
            headline={line}
            action={onTryAgain && { label: RECIPE_WORDING.tryAgain, onPress: onTryAgain }}
          />
        )}
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  middle: { flex: 1, justifyContent: 'center' },
})
