import { StyleSheet, View } from 'react-native'
import { ROW_HEIGHTS, SEPARATOR_INSET, TITLE_META_GAP, TITLE_X } from '../rows/denseRowLayout'
import { RowSeparator } from '../rows/RowSeparator'
import { useTheme } from '../theme/useTheme'
import { SkeletonBar, SkeletonShape, type SkeletonWidth } from './SkeletonShape'
import type { Breath } from './useSkeletonBreath'

/** The layout of rows that aren't dense rows. */
type SkeletonRowGeometry = {
  height: number
  gap: number
  paddingHorizontal: number
  /** The size of the square at the start of a row. */
  leadSize?: number
  titleFontSize: number
  /** For rows with a second line. */
  factFontSize?: number
}

type Props = {
  breath: Breath
  rows?: number
  /** Whether dense rows have a placeholder for meta text. */
  meta?: boolean
  /** Without it, the placeholders look like dense rows. */
  geometry?: SkeletonRowGeometry
  /** The title widths of the first rows. Further rows repeat them. */
  titleWidths?: readonly SkeletonWidth[]
  factWidths?: readonly SkeletonWidth[]
  accessibilityLabel?: string
  testID?: string
}

const DENSE_TITLE_WIDTHS = ['62%', '44%', '73%', '38%', '56%', '68%', '48%'] as const

export function SkeletonRows({ breath, rows = 12, geometry, ...props }: Props) {
  const { accessibilityLabel = 'Loading', testID = 'skeleton-rows', meta = true } = props
  const { titleWidths = geometry ? ['60%'] : DENSE_TITLE_WIDTHS, factWidths = ['36%'] } = props
  if (!Number.isInteger(rows) || rows < 1)
    throw new Error(`SkeletonRows: rows must be a positive integer, got ${rows}`)
  return (
    <View accessible role="progressbar" aria-label={accessibilityLabel} testID={testID}>
      {Array.from({ length: rows }, (_, index) => {
        const row = { breath, testID: `${testID}-row-${index}`, title: inTurn(titleWidths, index) }
        return geometry ? (
          <CustomRow key={row.testID} {...row} {...geometry} fact={inTurn(factWidths, index)} />
        ) : (
          <DenseRow key={row.testID} {...row} meta={meta} />
        )
      })}
    </View>
  )
}

function inTurn(widths: readonly SkeletonWidth[], index: number): SkeletonWidth {
  return widths[index % widths.length] ?? '60%'
}

type RowProps = { breath: Breath; title: SkeletonWidth; testID: string }

function DenseRow({ breath, title, meta, testID }: RowProps & { meta: boolean }) {
  const { hairline } = useTheme().color
  return (
    <View testID={testID} style={styles.denseRow}>
      <SkeletonBar breath={breath} width={title} fontSize={15} />
      {meta && <SkeletonBar breath={breath} width={54} fontSize={13} />}
      <RowSeparator color={hairline} />
    </View>
  )
}

function CustomRow(props: RowProps & SkeletonRowGeometry & { fact: SkeletonWidth }) {
  const { breath, height, gap, paddingHorizontal, leadSize, factFontSize } = props
  return (
    <View
      testID={props.testID}
      style={[styles.customRow, { minHeight: height, gap, paddingHorizontal }]}
    >
      {leadSize !== undefined && (
        <SkeletonShape breath={breath} width={leadSize} height={leadSize} />
      )}
      <View style={styles.bars}>
        <SkeletonBar breath={breath} width={props.title} fontSize={props.titleFontSize} />
        {factFontSize !== undefined && (
          <SkeletonBar breath={breath} width={props.fact} fontSize={factFontSize} />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  denseRow: {
    height: ROW_HEIGHTS.single,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: TITLE_META_GAP,
    paddingLeft: TITLE_X.noSlot,
    paddingRight: SEPARATOR_INSET,
  },
  customRow: { flexDirection: 'row', alignItems: 'center' },
  bars: { flex: 1, gap: 6 },
})
