import { SkeletonBar } from '@fendles/design/skeleton/SkeletonShape'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

export function RecipePlaceholder() {
  const breath = useSkeletonBreath()
  return (
    <View style={styles.bars}>
      <SkeletonBar breath={breath} width="72%" fontSize={15} />
      <SkeletonBar breath={breath} width="44%" fontSize={13} />
    </View>
  )
}

const styles = StyleSheet.create({ bars: { gap: space.s2 } })
