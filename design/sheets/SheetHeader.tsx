import { StyleSheet, View } from 'react-native'
import { ClearIcon } from '../glyphs/icons'
import { grid } from '../grid'
import { PlainPressable } from '../motion/PlainPressable'
import { RowSeparator } from '../rows/RowSeparator'
import { useTheme } from '../theme/useTheme'
import { radius, space } from '../tokens'
import { AppText } from '../type/AppText'
import { families, textStyles } from '../type/typography'

/**
 * - plain: a title, often with a close button. For choosing, filtering and reading.
 * - editor: a title in small capitals above a line. For forms and pickers.
 * - question: a headline. For questions whose answer changes something.
 */
export type SheetStyle = 'plain' | 'editor' | 'question'

type Props = {
  variant: SheetStyle
  title: string
  titleId?: string
  action?: { label: string; onPress(): void }
  onClose?(): void
  testID?: string
}

export function SheetHeader({ variant, title, titleId, action, onClose, testID }: Props) {
  const { ink, stone, hairlineOnCard } = useTheme().color
  return (
    <View style={[styles.header, variant === 'question' && styles.question]}>
      <AppText
        id={titleId}
        role="heading"
        type={titleTypes[variant]}
        color={ink}
        numberOfLines={3}
        style={[styles.title, variant === 'editor' && styles.eyebrow]}
      >
        {title}
      </AppText>
      {action && (
        <PlainPressable
          target="glyph"
          onPress={action.onPress}
          testID={testID && `${testID}-header-action`}
        >
          <AppText color={ink} style={styles.action}>
            {action.label}
          </AppText>
        </PlainPressable>
      )}
      {onClose && (
        <PlainPressable
          target="glyph"
          aria-label="Close"
          onPress={onClose}
          style={[styles.close, { backgroundColor: stone }]}
        >
          <ClearIcon color={ink} size={18} />
        </PlainPressable>
      )}
      {variant === 'editor' && <RowSeparator color={hairlineOnCard} />}
    </View>
  )
}

const titleTypes = { plain: 'title', editor: undefined, question: 'blockTitle' } as const

const styles = StyleSheet.create({
  header: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: grid.margin,
  },
  question: { minHeight: 0, paddingBottom: space.s1 },
  // A margin, because browsers show part of the next line in the padding of truncated text.
  title: { flex: 1, marginVertical: space.s2 },
  eyebrow: textStyles.capitalEyebrow,
  action: { fontFamily: families.sansSemiBold, fontSize: 12 },
  close: {
    width: 32,
    height: 32,
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
