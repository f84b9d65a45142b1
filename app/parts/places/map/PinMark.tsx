import { AppText } from '@fendles/design'
import { withAlpha } from '@fendles/design/colour/colourText'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { placeGlyph } from '../placeGlyph'

const DOT = 16
const DOT_WITH_ICON = 24
const OUTER_STROKE = 2
const HOLLOW_STROKE = 3
const NOTE_RADIUS = 5
const HALO = 44
const LABEL = { gap: 2, width: 160, height: 20 }

type Props = {
  /** Visited places are rings, and notes are square. */
  form: 'place' | 'visited' | 'note'
  /** The colour of the fendle that the place or note is on. Null for grey. */
  colour: string | null
  subtype?: string | null
  selected?: boolean
  /** Shown below a selected marker. */
  label: string
}

export function PinMark({ form, colour, subtype = null, selected = false, label }: Props) {
  const theme = useTheme()
  const paint = colour === null ? theme.color.secondary : fendleMark(theme, colour)
  const Glyph = form === 'note' ? null : placeGlyph(subtype)
  const disc = Glyph ? DOT_WITH_ICON : DOT
  const isHollow = form === 'visited'
  const side = isHollow ? disc : disc + 2 * OUTER_STROKE
  return (
    <View style={[styles.mark, { width: side, height: side }]}>
      {selected && (
        <View
          style={[
            styles.halo,
            { margin: (side - HALO) / 2, backgroundColor: withAlpha(paint, 0.2) },
          ]}
        />
      )}
      <View
        style={[
          styles.disc,
          {
            width: side,
            height: side,
            borderRadius: form === 'note' ? NOTE_RADIUS : side / 2,
            borderWidth: isHollow ? HOLLOW_STROKE : OUTER_STROKE,
            borderColor: isHollow ? paint : theme.color.card,
            backgroundColor: isHollow ? theme.color.card : paint,
          },
        ]}
      >
        {Glyph && <Glyph size={isHollow ? 12 : 14} color={isHollow ? paint : theme.color.card} />}
      </View>
      {selected && (
        <View style={[styles.labelPlace, { top: (side + HALO) / 2 + LABEL.gap }]}>
          <View
            style={[
              styles.label,
              { backgroundColor: theme.color.card, borderColor: theme.color.hairlineOnCard },
            ]}
          >
            <AppText
              numberOfLines={1}
              maxFontSizeMultiplier={1}
              style={styles.labelText}
              color={theme.color.ink}
            >
              {label}
            </AppText>
          </View>
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  mark: { alignItems: 'center', justifyContent: 'center' },
  halo: {
    position: 'absolute',
    top: 0,
    left: 0,
    width: HALO,
    height: HALO,
    borderRadius: HALO / 2,
  },
  disc: { alignItems: 'center', justifyContent: 'center' },
  labelPlace: { position: 'absolute', width: LABEL.width, alignItems: 'center' },
  label: {
    height: LABEL.height,
    maxWidth: LABEL.width,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderRadius: LABEL.height / 2,
    justifyContent: 'center',
  },
  labelText: { fontFamily: families.sansSemiBold, fontSize: 11, lineHeight: 14 },
})
