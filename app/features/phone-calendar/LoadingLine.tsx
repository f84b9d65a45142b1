import { SkeletonBar } from '@fendles/design/skeleton/SkeletonShape'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

export function LoadingLine({ spokenLabel, inRow }: { spokenLabel: string; inRow?: boolean }) {
  const breath = useSkeletonBreath()
  return (
    <View accessible aria-label={spokenLabel} aria-busy style={[styles.line, inRow && styles.row]}>
      <SkeletonBar breath={breath} width="45%" fontSize={15} />
    </View>
  )
}

const styles = StyleSheet.create({
  line: { minHeight: 20, justifyContent: 'center' },
  row: { minHeight: layout.rowMin, paddingHorizontal: layout.gutter },
})
