import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { layout } from '../tokens'
import { SkeletonRows } from './SkeletonRows'
import { useSkeletonBreath } from './useSkeletonBreath'

type Props = Omit<ComponentProps<typeof SkeletonRows>, 'breath'>

/** Placeholders for the rows of a page. They have their own side margins, so this cancels those of the page. */
export function PageSkeleton(props: Props) {
  return (
    <View style={styles.toTheEdges}>
      <SkeletonRows breath={useSkeletonBreath()} {...props} />
    </View>
  )
}

const styles = StyleSheet.create({ toTheEdges: { marginHorizontal: -layout.gutter } })
