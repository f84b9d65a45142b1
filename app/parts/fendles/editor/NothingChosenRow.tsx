import { Row } from '@fendles/design'
import { CheckIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'

type Props = { title: string; chosen: boolean; onPress(): void }

export function NothingChosenRow({ title, chosen, onPress }: Props) {
  const { accent } = useTheme().color
  return (
    <Row
      title={title}
      radio
      selected={chosen}
      trailingSlot={chosen && <CheckIcon color={accent} size={icon.mark} />}
      last
      onPress={onPress}
    />
  )
}
