import type { ProductLink } from '@fendles/app/parts/things/productLink'
import { AppText } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, size, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = { link: ProductLink; onPress(): void }

/** Opens the product's page in a shop, or the post or page that it was saved from. */
export function ShopButton({ link: { label, host }, onPress }: Props) {
  const { accent, onAccent } = useTheme().color
  return (
    <PlainPressable
      target="chip"
      role="link"
      onPress={onPress}
      testID="product-shop"
      style={[styles.button, { backgroundColor: accent }]}
    >
      <AppText type="control" color={onAccent}>
        {label}
      </AppText>
      <AppText type="footnote" color={onAccent} numberOfLines={1} style={styles.host}>
        {host}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  button: {
    minHeight: size.button,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    marginTop: space.s5,
    marginHorizontal: grid.margin,
    paddingHorizontal: space.s5,
    paddingVertical: space.s3,
    borderRadius: radius.pill,
  },
  host: { flex: 1, textAlign: 'right' },
})
