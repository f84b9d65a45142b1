import type { RestoreCandidate } from '@fendles/core/wire/restoreReview'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { SelectionCircle } from '@fendles/design/selection/SelectionCircle'
import type { SelectionSet } from '@fendles/design/selection/selectionSet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { candidateLines } from './candidateLines'

type Props = {
  candidates: readonly RestoreCandidate[]
  selected: SelectionSet
  onToggle(candidate: RestoreCandidate): void
}

export function RestoreCandidates({ candidates, selected, onToggle }: Props) {
  const { secondary, hairlineOnCard } = useTheme().color
  if (candidates.length === 0) {
    return (
      <AppText color={secondary} style={styles.nothing}>
        There are no remaining tasks or links to choose.
      </AppText>
    )
  }
  return candidates.map((candidate) => (
    <PlainPressable
      key={candidate.id}
      target="still"
      role="checkbox"
      aria-checked={selected.has(candidate.id)}
      aria-label={`Restore ${candidate.name}`}
      disabled={candidate.newerDeletion === true}
      onPress={() => onToggle(candidate)}
      style={styles.row}
    >
      <SelectionCircle selected={selected.has(candidate.id)} />
      <View style={styles.text}>
        <AppText type="subhead">{candidate.name}</AppText>
        {candidateLines(candidate, candidates).map((line) => (
          <AppText key={line} type="footnote" color={secondary}>
            {line}
          </AppText>
        ))}
      </View>
      <RowSeparator color={hairlineOnCard} left={layout.gutter} right={0} />
    </PlainPressable>
  ))
}

const styles = StyleSheet.create({
  nothing: { paddingHorizontal: layout.gutter, paddingVertical: space.s4 },
  row: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s3,
  },
  text: { flex: 1, gap: 2 },
})
