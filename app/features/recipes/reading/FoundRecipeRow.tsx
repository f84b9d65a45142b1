import { TICK_BOX, TickBox } from '@fendles/app/parts/shopping/TickBox'
import type { FoundFacts } from '@fendles/core/wire/recipes'
import { count } from '@fendles/core/wording/count'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { FoundRecipe } from './foundRecipes'

type Props = {
  recipe: FoundRecipe
  isBusy: boolean
  onToggle(): void
  onPickSaved(): void
  onKeepSeparate(): void
  onRestore(): void
}

export function FoundRecipeRow({ recipe, isBusy, onToggle, ...on }: Props) {
  const { id, title, isChosen, savedRecipe, candidate } = recipe
  const { secondary } = useTheme().color
  if (candidate?.unavailableReason) {
    return (
      <View style={[styles.row, styles.removed]}>
        <AppText type="subhead" style={styles.text}>
          {title}
        </AppText>
        {candidate.restore && (
          <ActionPill
            accent
            label="Restore"
            accessibilityLabel={`Restore ${title}`}
            busy={isBusy}
            onPress={on.onRestore}
            testID="reading-restore"
          />
        )}
      </View>
    )
  }
  const canUseSaved = (candidate?.savedRecipes.length ?? 0) > 0
  return (
    <View>
      <PlainPressable
        target="still"
        haptic="chipToggle"
        role="checkbox"
        aria-checked={isChosen}
        aria-label={title}
        disabled={isBusy}
        onPress={onToggle}
        style={styles.row}
      >
        <TickBox isTicked={isChosen} subject={id} />
        <View style={styles.text}>
          <AppText type="subhead">{title}</AppText>
          {candidate?.says && <RecipeFacts recipe={candidate.says} />}
        </View>
      </PlainPressable>
      {isChosen && canUseSaved && (
        <View style={styles.savedRecipe}>
          {savedRecipe && (
            <AppText type="footnote" color={secondary}>
              {`Another version of “${savedRecipe.title}”`}
            </AppText>
          )}
          <ActionPill
            label={savedRecipe ? 'Keep separate' : 'Use a saved recipe'}
            disabled={isBusy}
            onPress={savedRecipe ? on.onKeepSeparate : on.onPickSaved}
            testID="reading-into"
          />
        </View>
      )}
    </View>
  )
}

/** Facts that help to tell similar recipes apart. */
function RecipeFacts({ recipe }: { recipe: FoundFacts }) {
  const { secondary } = useTheme().color
  const { yield: servings, ingredients, equipment, steps } = recipe
  const lists = [ingredients, equipment, steps].filter((list) => list.length > 0)
  const servingsText = servings === null ? 'Serving count not given' : count(servings, 'serving')
  return (
    <View testID="reading-facts">
      {[servingsText, ...lists.map((list) => list.join(SEPARATOR))].map((line) => (
        <AppText key={line} type="footnote" color={secondary} numberOfLines={2}>
          {line}
        </AppText>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    minHeight: layout.rowDense,
    paddingVertical: space.s2,
  },
  removed: { flexWrap: 'wrap' },
  text: { flex: 1 },
  savedRecipe: {
    marginLeft: TICK_BOX + space.s3,
    gap: space.s2,
    alignItems: 'flex-start',
    paddingBottom: space.s2,
  },
})
