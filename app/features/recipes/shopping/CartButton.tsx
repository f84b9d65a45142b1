import { SHOPPING_WORDING } from '@fendles/app/parts/shopping/shoppingWording'
import { CartIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

export function CartButton({ onPress }: { onPress(): void }) {
  return (
    <PlainPressable
      target="glyph"
      aria-label={SHOPPING_WORDING.addToShoppingList}
      onPress={onPress}
      testID="recipe-add-to-list"
      style={styles.button}
    >
      <CartIcon color={useTheme().color.accent} size={icon.tool} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  button: {
    width: size.search,
    height: size.search,
    marginVertical: (size.chip - size.search) / 2,
    // Aligns the icon, not its touch area, with the content below.
    marginRight: (icon.tool - size.search) / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
