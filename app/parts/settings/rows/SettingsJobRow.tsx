import { AppText, Row } from '@fendles/design'
import { useOutcome } from '@fendles/design/messages/useOutcome'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { ReactNode } from 'react'
import Animated from 'react-native-reanimated'
import type { SettingsRowProps } from './SettingsRowProps'

type JobAction =
  | { kind: 'rest'; label: string; disabled?: boolean; onPress(): void }
  | { kind: 'working'; label: string }

type Props = SettingsRowProps & {
  lead?: ReactNode
  title: string
  detail?: string
  /** Null until it is known what the person can do. */
  action: JobAction | null
}

export function SettingsJobRow({ lead, title, detail, action, last }: Props) {
  useOutcome(action?.kind === 'working', detail)
  return (
    <Row
      lead={lead}
      title={title}
      fact={detail}
      trailingSlot={action && <JobButton {...action} />}
      wrapsSlot
      last={last}
    />
  )
}

/** Stays the same button while the job is running, so that it keeps the focus. */
function JobButton({ label, ...action }: JobAction) {
  const { accent, secondary, tertiary } = useTheme().color
  const isWorking = action.kind === 'working'
  const breathing = useWorkingBreath(isWorking)
  const { disabled = false, onPress } = isWorking ? { disabled: true } : action
  const restColor = disabled ? tertiary : accent
  return (
    <PlainPressable target="chip" disabled={disabled} aria-busy={isWorking} onPress={onPress}>
      <Animated.View style={breathing}>
        <AppText
          type={isWorking ? 'footnote' : 'subhead'}
          color={isWorking ? secondary : restColor}
        >
          {label}
        </AppText>
      </Animated.View>
    </PlainPressable>
  )
}
