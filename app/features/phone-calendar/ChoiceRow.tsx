import { Row } from '@fendles/design'
import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { type ComponentProps, useState } from 'react'
import { spokenChoice } from './calendarChoices'

type Props<Value extends string> = Pick<
  ComponentProps<typeof ChoiceSheet<Value>>,
  'title' | 'choices' | 'onPick' | 'testID'
> & {
  chosen: Value
  isLocked: boolean
  last?: boolean
}

export function ChoiceRow<Value extends string>({ isLocked, last, ...choice }: Props<Value>) {
  const { title, choices, chosen, onPick, testID } = choice
  const { ink, tertiary } = useTheme().color
  const [isOpen, setOpen] = useState(false)
  const value = choices.find((one) => one.value === chosen)?.label ?? ''
  const canChoose = !isLocked && choices.length > 1
  return (
    <>
      <Row
        title={title}
        titleColor={isLocked ? tertiary : ink}
        trailing={value}
        chevron={canChoose}
        accessibilityLabel={spokenChoice(title, value, isLocked)}
        last={last}
        onPress={canChoose ? () => setOpen(true) : undefined}
      />
      <ChoiceSheet
        visible={isOpen && canChoose}
        title={title}
        choices={choices}
        chosen={chosen}
        onPick={(picked) => {
          setOpen(false)
          onPick(picked)
        }}
        onClose={() => setOpen(false)}
        testID={testID}
      />
    </>
  )
}
