import { useTheme } from '../theme/useTheme'
import { PillButton } from './PillButton'

type Props = {
  label: string
  onPress(): void
  disabled?: boolean
  busy?: boolean
  accessibilityLabel?: string
  testID?: string
}

export function PrimaryButton(props: Props) {
  const { accent, onAccent } = useTheme().color
  return <PillButton {...props} paint={{ fill: accent, label: onAccent }} />
}
