import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { AppText } from '@fendles/design'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { type Fendle, useFendleTree } from '../fendleReads'
import { FendleLensLane } from './FendleLensLane'
import type { FendleLens, LensChip } from './fendleBody'
import { SubFendles } from './SubFendles'
import type { FendleView } from './useFendleView'

type Props = {
  fendle: Fendle
  pigment: FendlePigment | null
  view: FendleView
  chips: readonly LensChip[]
  lens: FendleLens
  onLens(lens: FendleLens): void
  onlyHere: boolean
  onOnlyHere(onlyHere: boolean): void
}

/** Over the rows: what the fendle is for, what the page can be narrowed to, and the fendles in it. */
export function FendleBodyHead({ fendle, pigment, view, ...chosen }: Props) {
  const { data: tree } = useFendleTree()
  const { secondary } = useTheme().color
  const children = tree.childrenOf(fendle.id)
  const { lens, onlyHere } = chosen
  const description = onlyHere ? '' : collapseWhitespace(fendle.description ?? '')
  return (
    <View style={styles.head}>
      {description !== '' && (
        <AppText type="callout" color={secondary} numberOfLines={2}>
          {description}
        </AppText>
      )}
      <FendleLensLane {...chosen} pigment={pigment} hasFendles={children.length > 0} />
      {lens === 'all' && !onlyHere && children.length > 0 && (
        <SubFendles fendles={children} pigment={pigment} view={view} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({ head: { gap: space.s4, paddingBottom: space.s4 } })
