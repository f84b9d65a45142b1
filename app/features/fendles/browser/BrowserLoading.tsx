import { SkeletonBar, SkeletonShape } from '@fendles/design/skeleton/SkeletonShape'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { BrowserColumns } from './browserColumns'

const NAME_WIDTHS = [136, 104, 122, 140]

export function BrowserLoading({ columns, label }: { columns: BrowserColumns; label: string }) {
  const breath = useSkeletonBreath()
  return (
    <View accessible role="status" aria-label={label} style={styles.columns}>
      <View style={[styles.names, { width: columns.nameWidth }]}>
        {NAME_WIDTHS.map((width) => (
          <View key={width} style={styles.row}>
            <SkeletonBar breath={breath} width={width} fontSize={26} />
            <SkeletonBar breath={breath} width={40} fontSize={13} />
          </View>
        ))}
      </View>
      {columns.mode === 'two' && (
        <SkeletonShape breath={breath} width={columns.previewWidth} style={styles.panel} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: 'row', paddingTop: space.s6 },
  names: { gap: space.s8, paddingLeft: layout.gutter },
  row: { gap: space.s2 },
  panel: { height: '60%', borderTopLeftRadius: 24, borderBottomLeftRadius: 24 },
})
