import { openCook } from '@fendles/app/base/frame/navigation/openCook'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { ThingId } from '@fendles/core/ids/recordId'
import { PillButton } from '@fendles/design/controls/PillButton'
import { PlayIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = {
  recipeId: ThingId
  /** Saves the servings that the person just chose, so that cooking starts with them. */
  whenReady(): Promise<void>
}

export function CookButton({ recipeId, whenReady }: Props) {
  const { accent, onAccent } = useTheme().color
  return (
    <PillButton
      label={RECIPE_WORDING.cook}
      lead={<PlayIcon color={onAccent} size={icon.mark} />}
      paint={{ fill: accent, label: onAccent }}
      onPress={() => void whenReady().then(() => openCook(recipeId))}
      style={[documentStyles.margins, styles.button]}
      testID="recipe-cook"
    />
  )
}

const styles = StyleSheet.create({ button: { marginTop: space.s3 } })
