import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useNow } from '@fendles/app/base/dates/useNow'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { Row } from '@fendles/design'
import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { repeatChoices, repeatStart } from './repeatPresets'

type Props = {
  visible: boolean
  rule: string | null
  day: string | null
  onClose(): void
  onPick(rule: string | null): void
}

export function RepeatSheet({ rule, day, onPick, ...sheet }: Props) {
  const zone = useActiveTimezone()
  const today = dayKeyInZone(useNow([], { midnightIn: zone }), zone)
  const { danger } = useTheme().color
  const choices = repeatChoices(rule).map(({ rule: value, label }) => {
    const start = day === null ? repeatStart(value, today) : null
    const spokenLabel = start ? `${label}, starting ${start.toLowerCase()}` : label
    return { value, label, trailing: start, spokenLabel }
  })
  return (
    <ChoiceSheet
      {...sheet}
      title="Repeat"
      choices={choices}
      chosen={rule}
      onPick={onPick}
      testID="repeat-sheet"
    >
      {rule !== null && (
        <Row title="Don’t repeat" titleColor={danger} onPress={() => onPick(null)} last />
      )}
    </ChoiceSheet>
  )
}
