import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { BlockStyle } from './blockStyle'
import type { NoteCardSample } from './noteCardSample'
import { NOTE_CARD_VARIANTS, type VariantId } from './noteCardVariants'

type Props = {
  sample: NoteCardSample
  /** Null shows all designs, each below its name. */
  variant: VariantId | null
  blockStyle: BlockStyle
}

export function NoteInDesigns({ sample, variant, blockStyle }: Props) {
  const { secondary, hairline } = useTheme().color
  const variants = NOTE_CARD_VARIANTS.filter(({ id }) => variant === null || variant === id)
  return (
    <View style={variant === null ? [styles.all, { borderColor: hairline }] : styles.single}>
      {variants.map(({ id, name, Card }) => (
        <View key={id} style={styles.named}>
          {variant === null && (
            <AppText type="caption" color={secondary}>
              {name}
            </AppText>
          )}
          <Card sample={sample} blockStyle={blockStyle} />
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  single: { paddingBottom: space.s3 },
  all: { gap: space.s4, paddingVertical: space.s6, borderTopWidth: 1 },
  named: { gap: space.s1 },
})
