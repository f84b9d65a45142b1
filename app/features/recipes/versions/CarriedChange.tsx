import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import type { CarryRow } from '@fendles/core/recipes/service/carrySheetRows'
import { CARRY_WORDING } from '@fendles/core/recipes/service/carryWording'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  row: CarryRow
  isBusy: boolean
  /** Whether the person is choosing the line that the change applies to. */
  isPicking: boolean
  onPick(isPicking: boolean): void
  onAdd(lineId?: string): void
  onLetGo(): void
}

export function CarriedChange({ row, isBusy, isPicking, onPick, onAdd, onLetGo }: Props) {
  const { secondary, hairlineOnCard } = useTheme().color
  const { changeId, sentence, reason, add } = row
  const lineChoice = add?.mode === 'pick' ? add : null
  return (
    <View testID={`carry-row-${changeId}`}>
      <View style={styles.row}>
        <AppText type={RECIPE_TYPE.ingredient}>{sentence}</AppText>
        <AppText type="footnote" color={secondary}>
          {reason}
        </AppText>
        <View style={styles.answers}>
          {add && (
            <ActionPill
              label={isPicking ? CARRY_WORDING.cancel : CARRY_WORDING.addIt}
              accent={!isPicking}
              disabled={isBusy}
              onPress={() => (lineChoice ? onPick(!isPicking) : onAdd())}
              testID={`carry-add-${changeId}`}
            />
          )}
          <ActionPill
            label={CARRY_WORDING.letGo}
            disabled={isBusy}
            onPress={onLetGo}
            testID={`carry-let-go-${changeId}`}
          />
        </View>
        {lineChoice && isPicking && (
          <View testID={`carry-pick-${changeId}`}>
            <AppText type="footnote" color={secondary}>
              {lineChoice.question}
            </AppText>
            {lineChoice.lines.map(({ id, label }) => (
              <Line
                key={id}
                label={label}
                isDisabled={isBusy}
                onPress={() => onAdd(id)}
                testID={`carry-pick-${changeId}-${id}`}
              />
            ))}
            {lineChoice.canAppend && (
              <Line
                label={CARRY_WORDING.addAsNewLine}
                isDisabled={isBusy}
                onPress={() => onAdd()}
                testID={`carry-append-${changeId}`}
              />
            )}
          </View>
        )}
      </View>
      <RowSeparator color={hairlineOnCard} left={layout.gutter} right={layout.gutter} />
    </View>
  )
}

type LineProps = { label: string; isDisabled: boolean; onPress(): void; testID: string }

function Line({ label, isDisabled, ...pressable }: LineProps) {
  const { accent, tertiary } = useTheme().color
  return (
    <PlainPressable target="row" disabled={isDisabled} {...pressable} style={styles.line}>
      <AppText type={RECIPE_TYPE.change} color={isDisabled ? tertiary : accent}>
        {label}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: { gap: space.s1, paddingHorizontal: layout.gutter, paddingVertical: space.s3 },
  answers: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2, paddingTop: space.s2 },
  line: { minHeight: 44, justifyContent: 'center' },
})
