import { RecipeArt } from '@fendles/app/parts/recipes/artwork/RecipeArt'
import { RECIPE_LAYOUT } from '@fendles/app/parts/recipes/recipeLayout'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { RecipeTool } from './recipePageModel'

export function EquipmentPanel({ tools }: { tools: readonly RecipeTool[] }) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.tools}>
      {tools.map(({ key, art, name, size }) => (
        <View
          key={key}
          accessible
          testID={`tool-${key}`}
          style={[styles.tool, art !== null && styles.drawn]}
        >
          {art && <RecipeArt kind="equipment" art={art} size={RECIPE_LAYOUT.toolArt} />}
          <AppText type={RECIPE_TYPE.toolName} style={styles.text}>
            {name}
          </AppText>
          {size && (
            <AppText type={RECIPE_TYPE.toolSize} color={secondary} style={styles.text}>
              {size}
            </AppText>
          )}
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  tools: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-end',
    rowGap: space.s4,
    columnGap: space.s5,
  },
  tool: { maxWidth: '100%', alignItems: 'center' },
  drawn: { minWidth: RECIPE_LAYOUT.toolArt },
  text: { textAlign: 'center' },
})
