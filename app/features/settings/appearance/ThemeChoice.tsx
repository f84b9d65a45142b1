import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { THEME_PREFERENCE_OPTIONS, type ThemePreference } from '@fendles/design/theme/appearance'
import { useThemePreference } from '@fendles/design/theme/appearancePreferences'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { MiniScreen } from './MiniScreen'
import { PreviewTile } from './PreviewTile'

export function ThemeChoice({ last }: SettingsRowProps) {
  const { preference, set } = useThemePreference()
  const { hairlineOnCard } = useTheme().color
  return (
    <View role="radiogroup" aria-label="Theme" style={styles.row}>
      {THEME_PREFERENCE_OPTIONS.map(({ value, label }) => (
        <PreviewTile
          key={value}
          label={label}
          selected={value === preference}
          onPress={() => set(value)}
        >
          <ThemePicture theme={value} />
        </PreviewTile>
      ))}
      {!last && <RowSeparator color={hairlineOnCard} left={layout.gutter} right={0} />}
    </View>
  )
}

function ThemePicture({ theme }: { theme: ThemePreference }) {
  if (theme !== 'system') return <MiniScreen mode={theme} />
  return (
    <>
      <MiniScreen mode="light" />
      <View style={styles.rightHalf}>
        <View style={styles.wholeScreen}>
          <MiniScreen mode="dark" />
        </View>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s4,
  },
  rightHalf: { position: 'absolute', top: 2, right: 2, bottom: 2, left: '50%', overflow: 'hidden' },
  wholeScreen: { position: 'absolute', top: 0, right: 0, bottom: 0, width: '200%' },
})
