import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { useFootMessages } from '@fendles/app/base/frame/useFootMessages'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { useRecipeUnits } from '@fendles/app/parts/recipes/shown/useRecipeUnits'
import type { ThingId } from '@fendles/core/ids/recordId'
import { Ground } from '@fendles/design/Ground'
import { StyleSheet, View } from 'react-native'
import { CookingView } from './CookingView'
import { cookSteps } from './cookSteps'
import { NotCooking } from './NotCooking'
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

const styles = StyleSheet.create({ screen: { flex: 1 } })
