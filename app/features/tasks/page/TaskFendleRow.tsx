import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import { useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Row } from '@fendles/design'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

export function TaskFendleRow({ fendleId }: { fendleId: FendleId }) {
  const theme = useTheme()
  const { data: tree } = useFendleTree()
  const pigment = fendlePigment(tree, fendleId)
  const path = pathToFendle(tree.byId, fendleId).map(({ name }) => name)
  if (path.length === 0) return null
  const colour = pigment ? fendleMark(theme, pigment.fill) : theme.color.wellDeep
  return (
    <Row
      title={path.join(' › ')}
      lead={<View style={[styles.mark, { backgroundColor: colour }]} />}
      accessibilityLabel={`Fendle ${path.join(', ')}`}
      onPress={() => openFendle(fendleId)}
      chevron
      last
      testID="task-fendle"
    />
  )
}

const styles = StyleSheet.create({ mark: { width: 12, height: 12, borderRadius: 3 } })
