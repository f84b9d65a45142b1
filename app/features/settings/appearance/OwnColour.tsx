import { AppText } from '@fendles/design'
import { HueStrip } from '@fendles/design/controls/HueStrip'
import { PillButton } from '@fendles/design/controls/PillButton'
import type { GroundPreference } from '@fendles/design/grounds'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { MiniScreen } from './MiniScreen'

type Props = { chosen: GroundPreference; onChoose(ground: GroundPreference): void }

export function OwnColour({ chosen, onChoose }: Props) {
  const { accent, onAccent, secondary, well } = useTheme().color
  const [hue, setHue] = useState(chosen.kind === 'custom' ? chosen.hue : 0)
  const isChosen = chosen.kind === 'custom' && chosen.hue === Math.round(hue)
  return (
    <View style={styles.column}>
      <HueStrip hue={hue} onChange={setHue} />
      <View style={styles.row}>
        <View style={styles.preview}>
          <MiniScreen mode="light" ground={{ customHue: hue }} />
        </View>
        <View style={styles.text}>
          <AppText type="footnote" color={secondary}>
            {isChosen ? 'This is what you picked.' : 'Drag the strip. Tap Use to pick that colour.'}
          </AppText>
          <PillButton
            label="Use"
            accessibilityLabel="Use this colour"
            paint={isChosen ? { fill: well, label: secondary } : { fill: accent, label: onAccent }}
            onPress={() => onChoose({ kind: 'custom', hue: Math.round(hue) })}
            style={styles.use}
          />
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: space.s4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s4 },
  preview: { width: 72, height: 96 },
  text: { flex: 1, alignItems: 'flex-start', gap: space.s3 },
  use: { minHeight: 40 },
})
