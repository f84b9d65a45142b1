import { Row } from '@fendles/design'
import { SettingsSwitch } from '@fendles/design/controls/SettingsSwitch'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { SettingsRowProps } from './SettingsRowProps'

type Props = SettingsRowProps & {
  title: string
  detail?: string
  warning?: string
  /** Replaces the detail while the value is unknown. The switch can't be used then. */
  statusNote?: string
  value: boolean
  onValueChange(value: boolean): void
  disabled?: boolean
}

export function SettingsToggleRow({ title, detail, warning, statusNote, ...props }: Props) {
  const { value, onValueChange, disabled = false, last } = props
  const { ink, tertiary } = useTheme().color
  const isUnsettled = statusNote !== undefined
  return (
    <Row
      title={title}
      titleColor={disabled ? tertiary : ink}
      fact={statusNote ?? detail}
      warning={isUnsettled ? undefined : warning}
      trailingSlot={
        <SettingsSwitch
          value={value}
          onValueChange={onValueChange}
          accessibilityLabel={title}
          disabled={disabled}
          indeterminate={isUnsettled}
        />
      }
      last={last}
    />
  )
}
