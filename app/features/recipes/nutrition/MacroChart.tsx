import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import type { TextStyleName } from '@fendles/design/type/typeScale'
import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { nutrientNumber } from './labelLines'
import { MacroDonut } from './MacroDonut'
import { macroPaint } from './macroPaint'
import type { Macro, MacroShare } from './macroShares'

type Props = {
  /** "520", "480–560", "520+" */
  energy: string
  /** Null if there are no calories. */
  shares: readonly MacroShare[] | null
  locale: string
}

export function MacroChart({ energy, shares, locale }: Props) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.row}>
      <View style={styles.donut}>
        <MacroDonut shares={shares ?? []} size={DONUT} stroke={STROKE} />
        <View accessible testID="nutrition-energy" style={styles.hole}>
          <AppText type={energyType(energy)} style={styles.energy}>
            {energy}
          </AppText>
          <AppText type="caption" color={secondary}>
            kcal
          </AppText>
        </View>
      </View>
      <View style={styles.legend}>
        {shares?.map(({ key, grams, percent }) => (
          <View key={key} accessible style={styles.macro}>
            <MacroMark macro={key} />
            <AppText type="callout" style={styles.name}>
              {`${NAMES[key]} ${nutrientNumber(grams, locale)} g`}
            </AppText>
            <AppText type="callout" color={secondary}>{`${percent}%`}</AppText>
          </View>
        ))}
      </View>
    </View>
  )
}

/** Long texts, such as ranges, are smaller so that they fit. */
function energyType({ length }: string): TextStyleName {
  if (length < 6) return 'title'
  return length < 10 ? 'headline' : 'subhead'
}

const NAMES: Record<Macro, string> = { protein: 'Protein', carbs: 'Carbs', fat: 'Fat' }

/** Each nutrient has its own shape, for people who can't distinguish the colours. */
function MacroMark({ macro }: { macro: Macro }) {
  const fill = macroPaint(useTheme())[macro]
  return (
    <Svg width={12} height={12} viewBox="0 0 12 12" aria-hidden>
      {macro === 'protein' && <Rect x={1} y={1} width={10} height={10} fill={fill} />}
      {macro === 'carbs' && <Circle cx={6} cy={6} r={5} fill={fill} />}
      {macro === 'fat' && <Path d="M6 .5 11.5 11H.5Z" fill={fill} />}
    </Svg>
  )
}

const DONUT = 150
const STROKE = 22

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s4,
    marginTop: space.s4,
    marginHorizontal: layout.gutter,
  },
  donut: { width: DONUT, height: DONUT },
  hole: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: STROKE + 2,
  },
  energy: { textAlign: 'center' },
  legend: { flexGrow: 1, flexBasis: 130, gap: space.s2 },
  macro: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  name: { flex: 1 },
})
