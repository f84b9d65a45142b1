import { useV2Theme } from '../theme/useV2Theme'
import { PillButton } from './PillButton'

type Props = {
  label: string
  onPress(): void
  disabled?: boolean
  accessibilityLabel?: string
  testID?: string
}

/** The one main action of a plain screen. */
export function PrimaryButton(props: Props) {
  const { accent, accentOn } = useV2Theme().color
  return <PillButton {...props} paint={{ fill: accent, label: accentOn }} />
}
