import { count, numberWords } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { onPigment } from '@fendles/design/pigments'
import { cardSurface, tintedSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { openFendle } from './openFendle'

type Props = {
  /** Without a number while its notes weren't counted. */
  fendle: { id: string; name: string; icon: string | null; noteCount: number | null }
  pigment: FendlePigment | null
  /** How many came since the person last looked. */
  newNotes?: number
  /** Of its row, at the normal text size. */
  minHeight: number
  isWide: boolean
}

/** From here on there is room for the icon above the name. */
const TALL = 100

/** A fendle as a block of its colour, which opens it. */
export function FendleTile({ fendle, pigment, newNotes = 0, minHeight, isWide }: Props) {
  const { id, name, icon, noteCount } = fendle
  const theme = useTheme()
  const isTall = minHeight >= TALL
  const held = noteCount === null ? null : count(noteCount, 'note')
  const words = [name, held, newNotes > 0 && `${newNotes} new`]
  return (
    <SurfacePressable
      role="link"
      aria-label={words.filter(Boolean).join(', ')}
      onPress={() => openFendle(id)}
      testID={`fendle-tile-${id}`}
      frame={styles.frame}
      surface={(isPressed) => [
        styles.tile,
        isTall ? styles.tall : styles.low,
        { minHeight },
        pigment ? tintedSurface(theme, pigment) : cardSurface(theme, { isPressed }),
      ]}
    >
      {isTall && <AppText style={styles.largeIcon}>{icon}</AppText>}
      <View style={!isTall && styles.beside}>
        <AppText
          type={isTall && isWide ? 'blockTitle' : 'name'}
          numberOfLines={2}
          style={!isWide && hasLongWord(name) && styles.longWord}
        >
          {name}
        </AppText>
        <View style={styles.facts}>
          {icon && !isTall && !isWide && <AppText type="caption">{icon}</AppText>}
          <AppText type="footnote" color={theme.color.secondary} tabular>
            {noteCount === null ? '' : numberWords(noteCount)}
          </AppText>
          {newNotes > 0 && (
            <View style={[styles.news, { backgroundColor: pigment?.fill ?? theme.color.accent }]}>
              <AppText type="caption" color={onPigment.title} tabular>
                {`+${numberWords(newNotes)}`}
              </AppText>
            </View>
          )}
        </View>
      </View>
      {!isTall && isWide && <AppText style={styles.icon}>{icon}</AppText>}
    </SurfacePressable>
  )
}

/** One that a narrow tile would break. */
function hasLongWord(name: string): boolean {
  return name.split(/\s/).some((word) => word.length > 10)
}

const styles = StyleSheet.create({
  // As high as its neighbour in the row.
  frame: { flexGrow: 1 },
  tile: { flexGrow: 1, paddingHorizontal: 12, paddingVertical: 10, borderRadius: radius.lg },
  tall: { justifyContent: 'space-between' },
  low: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  beside: { flex: 1 },
  largeIcon: { fontSize: 32, lineHeight: 40 },
  icon: { fontSize: 26, lineHeight: 34 },
  longWord: { fontSize: 13 },
  facts: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  news: { paddingHorizontal: 6, borderRadius: radius.pill },
})
