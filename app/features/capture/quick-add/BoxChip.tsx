import { FaceStack } from '@fendles/app/parts/sharing/FaceStack'
import type { SharingLine } from '@fendles/core/sharing/sharingLine'
import { AppText } from '@fendles/design'
import { ClearIcon, type Glyph } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  glyph: Glyph
  /** If set, a dot in this colour replaces the icon. */
  dot?: string | null
  label: string
  /** On the chip of a shared fendle: who will see the new task. */
  sharing?: SharingLine | null
  /** Highlights the chip. Used for dates and times. */
  lit?: boolean
  change?: { spokenLabel: string; onPress(): void }
  remove?: { spokenLabel: string; onPress(): void }
  testID: string
}

/** A chip for a property of a new task or event, such as its day or fendle. */
export function BoxChip({ label, sharing, lit = false, change, remove, ...props }: Props) {
  const { testID, ...lead } = props
  const { accent, accentSoft, well, ink, tertiary, hairlineOnCard } = useTheme().color
  const colour = lit ? accent : ink
  // The border is needed in dark mode, where a sheet has nearly the same brightness as the chip.
  const ground = lit
    ? { backgroundColor: accentSoft, borderColor: accentSoft }
    : { backgroundColor: well, borderColor: hairlineOnCard }
  const content = (
    <>
      <Lead {...lead} colour={lit ? accent : tertiary} />
      <AppText type="subhead" color={colour} numberOfLines={lit ? 2 : 1} style={styles.label}>
        {label}
      </AppText>
      {sharing && (
        <FaceStack
          people={sharing.faces}
          spokenLabel={sharing.spokenLabel}
          size="xs"
          color={colour}
        />
      )}
    </>
  )
  return (
    <View style={[styles.chip, ground]} testID={testID}>
      {change ? (
        <PlainPressable
          target="chip"
          aria-label={change.spokenLabel}
          onPress={change.onPress}
          style={[styles.content, !remove && styles.end]}
        >
          {content}
        </PlainPressable>
      ) : (
        <View style={[styles.content, !remove && styles.end]}>{content}</View>
      )}
      {remove && (
        <PlainPressable
          target="glyph"
          aria-label={remove.spokenLabel}
          onPress={remove.onPress}
          style={styles.clear}
        >
          <ClearIcon color={lit ? accent : tertiary} size={12} />
        </PlainPressable>
      )}
    </View>
  )
}

function Lead({ glyph: Drawing, dot, colour }: Pick<Props, 'glyph' | 'dot'> & { colour: string }) {
  if (dot) return <View style={[styles.dot, { backgroundColor: dot }]} />
  return <Drawing color={colour} size={icon.mark} />
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    flexShrink: 1,
    maxWidth: '100%',
    minHeight: size.chip,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
  content: {
    flexDirection: 'row',
    alignItems: 'center',
    flexShrink: 1,
    gap: 6,
    minHeight: size.chip,
    paddingLeft: 10,
  },
  end: { paddingRight: space.s3 },
  label: { flexShrink: 1 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  clear: { paddingVertical: space.s2, paddingHorizontal: 10 },
})
