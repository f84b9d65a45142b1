import type { ReactNode } from 'react'
import { View } from 'react-native'
import { CheckIcon } from '../glyphs/icons'
import { Row } from '../lists/Row'
import { useTheme } from '../theme/useTheme'
import { icon } from '../tokens'
import { AppText } from '../type/AppText'
import { AppSheet } from './AppSheet'
import { SheetShell } from './SheetShell'

type Choice<Value> = {
  value: Value
  label: string
  /** Shown before the label. With null, the space stays empty, so that labels are aligned. */
  lead?: ReactNode
  detail?: string
  /** Shown at the end of the row, unless the choice is selected. */
  trailing?: string | null
  spokenLabel?: string
}

type Props<Value> = {
  visible: boolean
  title: string
  choices: readonly Choice<Value>[]
  chosen: Value | null
  onPick(value: Value): void
  onClose(): void
  children?: ReactNode
  testID: string
}

export function ChoiceSheet<Value extends string>(props: Props<Value>) {
  const { visible, title, choices, chosen, onPick, onClose, children, testID } = props
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title={title} onClose={onClose} testID={testID}>
        <View role="radiogroup" aria-label={title}>
          {choices.map(({ value, label, lead, detail, trailing, spokenLabel }, index) => (
            <Row
              key={value}
              lead={lead}
              title={label}
              fact={detail}
              trailingSlot={<Trailing isChosen={value === chosen} fact={trailing ?? null} />}
              radio
              selected={value === chosen}
              accessibilityLabel={spokenLabel}
              last={!children && index === choices.length - 1}
              onPress={() => onPick(value)}
            />
          ))}
        </View>
        {children}
      </SheetShell>
    </AppSheet>
  )
}

function Trailing({ isChosen, fact }: { isChosen: boolean; fact: string | null }) {
  const { accent, secondary } = useTheme().color
  if (isChosen) return <CheckIcon color={accent} size={icon.row} />
  return (
    <AppText type="callout" tabular color={secondary}>
      {fact}
    </AppText>
  )
}
