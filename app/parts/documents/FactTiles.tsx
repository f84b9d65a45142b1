import { AppText } from '@fendles/design'
import type { Kind } from '@fendles/design/kinds'
import { kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { FactBand } from './factBand'

export function FactTiles({ kind, tiles }: Pick<FactBand, 'tiles'> & { kind: Kind }) {
  if (tiles.length === 0) return null
  return (
    <View style={styles.tiles}>
      {tiles.map((tile) => (
        <FactTile key={tile.label} kind={kind} {...tile} />
      ))}
    </View>
  )
}

function FactTile({ kind, label, value }: { kind: Kind; label: string; value: string }) {
  const theme = useTheme()
  return (
    <View
      accessible
      aria-label={`${label}: ${value}`}
      style={[styles.tile, { backgroundColor: kindTint(theme, kind) }]}
    >
      <AppText type="caption" color={theme.color.secondary}>
        {label}
      </AppText>
      <AppText type="headline">{value}</AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2, marginTop: space.s1 },
  tile: {
    flexGrow: 1,
    paddingHorizontal: space.s3,
    paddingVertical: space.s2,
    borderRadius: radius.sm,
  },
})
